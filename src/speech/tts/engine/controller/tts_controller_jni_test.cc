// Runs the Java class TtsControllerTest, whose methods call the engine as a host does.

#include <gmock/gmock.h>
#include <jni.h>

#include <string>
#include <vector>

#include "base/testing/captured_log.h"
#include "base/testing/java_host.h"
#include "base/testing/temp_folder.h"
#include "speech/tts/engine/controller/testing/script_stream.h"
#include "speech/velko/engine/common/core/logger.h"

extern "C" jlong Java_com_quorin_speech_tts_engine_AbstractTtsController_jniConstruct(JNIEnv*,
                                                                                      jobject);
extern "C" void Java_com_quorin_speech_tts_engine_AbstractTtsController_jniDelete(JNIEnv*, jobject,
                                                                                  jlong);

namespace speech::tts {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class TtsControllerJniTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { env_ = StartJavaHost(); }

  // Runs a method of TtsControllerTest; an exception that leaves it fails the test.
  static void RunJava(const char* method, const char* signature = "()V",
                      jobject argument = nullptr) {
    const jclass test = env_->FindClass("com/quorin/speech/tts/engine/TtsControllerTest");
    ASSERT_NE(test, nullptr);
    const jmethodID id = env_->GetStaticMethodID(test, method, signature);
    ASSERT_NE(id, nullptr);
    env_->CallStaticVoidMethod(test, id, argument);
    const bool threw = env_->ExceptionCheck();
    if (threw) env_->ExceptionDescribe();
    EXPECT_FALSE(threw);
  }

  // What was logged as an error, without the prefix.
  static std::vector<std::string> Errors(const CapturedLog& log) {
    std::vector<std::string> errors;
    for (const CapturedLog::Record& record : log.records()) {
      if (record.text.rfind("ERROR: ", 0) == 0) errors.push_back(record.text.substr(7));
    }
    return errors;
  }

  static JNIEnv* env_;
};

JNIEnv* TtsControllerJniTest::env_;

TEST_F(TtsControllerJniTest, Speaks) {
  const CapturedLog log;
  RunJava("speaks");
  EXPECT_EQ(log.text(), "");
}

TEST_F(TtsControllerJniTest, SpeaksMarkup) {
  const CapturedLog log;
  RunJava("speaksMarkup");
}

TEST_F(TtsControllerJniTest, SpeaksOnTwoThreads) {
  const CapturedLog log;
  RunJava("speaksOnTwoThreads");
  EXPECT_EQ(log.text(), "");
}

TEST_F(TtsControllerJniTest, ClosesAtAnyTime) {
  const CapturedLog log;
  RunJava("closesAtAnyTime");
  EXPECT_EQ(log.text(), "");
}

TEST_F(TtsControllerJniTest, ReadsFilesAndAssets) {
  const TempFolder folder;
  std::filesystem::create_directory(folder.Path("\U0001F600"));
  folder.Write("voice", "dur_scale: 1");
  folder.Write("\U0001F600/voice", "dur_scale: 2");
  const std::string parent = folder.Path("");
  const std::u16string path = std::u16string(parent.begin(), parent.end()) + u"\U0001F600";
  const CapturedLog log;
  RunJava("readsFilesAndAssets", "(Ljava/lang/String;)V",
          env_->NewString(reinterpret_cast<const jchar*>(path.data()), path.size()));
  EXPECT_THAT(log.text(), HasSubstr("Failed to open data resource from \"../voice\""));
}

TEST_F(TtsControllerJniTest, RefusesBadCalls) {
  const CapturedLog log;
  RunJava("refusesBadCalls");
  const char kNoController[] = "Invalid controller handle";
  const char kNoState[] = "Invalid state handle";
  const char kNoDefinition[] = "Failed parsing proto - not binary or text!";
  EXPECT_THAT(
      Errors(log),
      ElementsAre("Resource manager is null.  Create a ResourceManager using LoadResources()",
                  "Failed to initialize pipeline!", "Failed to initialize synthesis",  //
                  kNoController, kNoDefinition, kNoDefinition,
                  HasSubstr(" - Error parsing text-format ardel.PipelineDef: 1:8: "), kNoDefinition,
                  HasSubstr("Attempt to instantiate unregistered class 'X'"),
                  "Failed to initialize synchronous pipeline!", "Failed to initialize controller!",
                  "Pipeline already initialized", "Failed to initialize synchronous pipeline!",
                  "Failed to initialize controller!",  //
                  kNoController, "Invalid sentence proto", "Invalid sentence proto",
                  "Invalid session params", "Invalid session params",  //
                  kNoController, kNoState, kNoState, kNoController));
}

TEST_F(TtsControllerJniTest, SurvivesFailingStages) {
  const CapturedLog log;
  RunJava("survivesFailingStages");
  EXPECT_THAT(Errors(log),
              ElementsAre(HasSubstr("lost"), "Pipeline read failed!", "Read operation failed!",
                          HasSubstr(" - CHECK failed: "), HasSubstr("CHECK failed: "),
                          "Read operation failed!", "Failed to allocate output buffer"));
}

TEST_F(TtsControllerJniTest, ConstructsForAClassWithoutAssets) {
  const CapturedLog log;
  const jobject host = env_->NewStringUTF("a host without the field");
  const jlong controller =
      Java_com_quorin_speech_tts_engine_AbstractTtsController_jniConstruct(env_, host);
  EXPECT_TRUE(env_->ExceptionCheck());
  env_->ExceptionClear();
  EXPECT_NE(controller, 0);
  EXPECT_THAT(Errors(log),
              ElementsAre("Controller class is missing required mAssetManager field!"));
  Java_com_quorin_speech_tts_engine_AbstractTtsController_jniDelete(env_, host, controller);
}

TEST_F(TtsControllerJniTest, SendsTheLogOfTheFirstGenerationToAndroid) {
  const CapturedLog log;
  RunJava("speaks");
  std::vector<int> priorities;
  for (const int level : {0, 1, 2, 3, 4, 6, -1}) {
    velko::Logger::Instance()->WriteLogLine(static_cast<velko::LogLevel>(level), "x");
    priorities.push_back(log.records().back().priority);
    EXPECT_EQ(log.records().back().tag, "velko");
  }
  EXPECT_THAT(priorities, ElementsAre(2, 3, 4, 5, 6, 3, 3));
}

}  // namespace
}  // namespace speech::tts
