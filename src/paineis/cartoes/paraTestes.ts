/*
 * Builds a live presence for tests from the few values a test cares about, filling the rest with
 * neutral ones.
 */
import type { PresencaAoVivo } from '@/ponto/conferir/presenca/presencaAoVivo'
import type { ResumoDaPresenca } from '@/ponto/conferir/presenca/resumoDaPresenca'

/**
 * With nobody expected the percentage is 100, not 0.
 */
const NINGUEM: ResumoDaPresenca = {
  bateram: 0,
  atrasados: 0,
  chegaramAtrasados: 0,
  faltando: 0,
  semComoConfirmar: 0,
  aguardando: 0,
  justificados: 0,
  esperados: 0,
  esperadosAteAgora: 0,
  folgas: 0,
  pct: 100,
}

/** A presença de hoje só com o que o teste diz dela. */
export function presencaDeTeste(dita: {
  geral?: Partial<ResumoDaPresenca>
  postosComLacuna?: object[]
  clientes?: object[]
  pessoas?: object[]
  completo?: boolean
}): PresencaAoVivo {
  // The row comes last in the spread, so what the test gives wins. Nothing is calculated: a test
  // that sets bateram must also set pct.
  const comResumo = (linhas: object[] = []) => linhas.map(linha => ({ ...NINGUEM, emFalta: [], vagas: 0, ...linha }))
  return {
    geral: { ...NINGUEM, ...dita.geral },
    postosComLacuna: comResumo(dita.postosComLacuna),
    clientes: comResumo(dita.clientes),
    pessoas: dita.pessoas ?? [],
    completo: dita.completo ?? !dita.postosComLacuna?.length,
    postos: [],
  } as unknown as PresencaAoVivo
}
