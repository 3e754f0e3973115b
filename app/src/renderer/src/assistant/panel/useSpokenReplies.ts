import { useCallback, useEffect, useRef, useState } from 'react';
import { useAppSelector } from '../../store/storeHooks.ts';
import { readRadioSelection } from '../answers/radioSelection.ts';
import type { AssistantMessage } from '../assistantMessage.ts';
import { parseKiruActions } from '../quickReplies/parseKiruActions.ts';
import type { VoiceOutput } from '../voice/useVoiceOutput.ts';
import { logPlayback } from '../voice/voiceOutput.ts';

type SpokenTurn = {
  question: AssistantMessage;
  /** So much of the answer was handed to speech. */
  offset: number;
  isStopped: boolean;
};

/** The questions that were asked here: only their answers are read by themselves. */
export const useQuestionsAskedHere = () => {
  const [askedHere] = useState(() => new WeakSet<AssistantMessage>());
  const onQuestionSubmitted = useCallback(
    (question: AssistantMessage) => askedHere.add(question),
    [askedHere],
  );
  return { askedHere, onQuestionSubmitted };
};

/** What can be read of an answer; nothing of a failed one, or one that offers a choice. */
const readableBody = ({ content, isError }: AssistantMessage) =>
  isError || readRadioSelection(content) ? '' : parseKiruActions(content).body;

type Options = {
  messages: AssistantMessage[];
  isLoading: boolean;
  isPanelOpen: boolean;
  /** Somebody speaks, or waits for what they said. */
  isVoiceActive: boolean;
  askedHere: WeakSet<AssistantMessage>;
  speech: VoiceOutput;
};

/** Reads the answers to questions that were asked here while they are written, and any other one when it is asked to. */
export const useSpokenReplies = ({ messages, isLoading, isPanelOpen, isVoiceActive, ...rest }: Options) => {
  const { askedHere, speech } = rest;
  const { queueText, flushBuffer, cancelSpeech, playText } = speech;
  const isWanted = useAppSelector(state => state.assistant.voiceResponseEnabled);
  const spokenTurn = useRef<SpokenTurn>(undefined);

  const [question, answer] = messages.slice(-2);
  const isAnswered = question?.role === 'user' && answer?.role === 'assistant';
  const body = isAnswered ? readableBody(answer) : '';

  useEffect(() => {
    if (isVoiceActive) return;
    const stop = () => {
      if (spokenTurn.current) cancelSpeech();
      spokenTurn.current = undefined;
    };
    if (!isPanelOpen || !isWanted || !isAnswered) {
      if (isAnswered && !isLoading) askedHere.delete(question);
      stop();
      return;
    }
    if (spokenTurn.current?.question !== question) {
      stop();
      if (!askedHere.delete(question)) return;
      spokenTurn.current = { question, offset: 0, isStopped: false };
      logPlayback('reply selected', { complete: !isLoading });
    }
    const reply = spokenTurn.current;
    if (!reply || reply.isStopped) return;
    if (body.length > reply.offset) {
      queueText(body.slice(reply.offset));
      reply.offset = body.length;
    }
    if (!isLoading) flushBuffer();
  }, [
    isVoiceActive,
    isPanelOpen,
    isWanted,
    isAnswered,
    isLoading,
    question,
    body,
    askedHere,
    queueText,
    flushBuffer,
    cancelSpeech,
  ]);

  return {
    canPlayReply: !isVoiceActive && !isLoading && body.trim() !== '',
    playLatestReply: useCallback(() => {
      if (!question) return;
      askedHere.delete(question);
      spokenTurn.current = { question, offset: body.length, isStopped: true };
      playText(body);
    }, [question, body, askedHere, playText]),
    stopReplyPlayback: () => {
      if (spokenTurn.current) spokenTurn.current.isStopped = true;
      cancelSpeech();
    },
  };
};

export type SpokenReplies = ReturnType<typeof useSpokenReplies>;
