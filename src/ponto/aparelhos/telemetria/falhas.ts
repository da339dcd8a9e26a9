/** Os passos de uma batida em que se contam falhas, e como se diz uma e várias. */
export const ETAPAS_DO_RELOGIO = {
  reconhecimento: ['tentativa sem reconhecer o rosto', 'tentativas sem reconhecer o rosto'],
  vivacidade: ['prova de vida que não passou', 'provas de vida que não passaram'],
  camera: ['falha da câmera', 'falhas da câmera'],
  ia: ['falha ao carregar o reconhecimento', 'falhas ao carregar o reconhecimento'],
  cerca: ['batida recusada por estar fora do local', 'batidas recusadas por estar fora do local'],
  gravacao: ['batida que não gravou', 'batidas que não gravaram'],
  fila: ['falha no armazenamento do aparelho', 'falhas no armazenamento do aparelho'],
  tela: ['erro de tela', 'erros de tela'],
  hora: ['falha ao acertar a hora', 'falhas ao acertar a hora'],
} as const

/**
 * Derived from the table above: a stage added there is accepted here, in the counts and in
 * `ehEtapa` without further change.
 */
export type EtapaDoRelogio = keyof typeof ETAPAS_DO_RELOGIO
/**
 * A stage that is absent has not failed; readers treat it as zero.
 */
export type ContagemDeFalhas = Partial<Record<EtapaDoRelogio, number>>

export interface VersoesDoAparelho {
  versaoApp: string
  versaoConteudo: string | null
}

/** Coleção `relogios_falhas`: o que falhou num relógio durante uma hora. */
export interface FalhasDoRelogio {
  dispositivoId: string
  horaIndice: number
  contagem: ContagemDeFalhas
  ultimaEtapa: EtapaDoRelogio | null
  ultimoCodigo: string
  ultimaMensagem: string
  ultimaEmMs: number | null
  versaoApp: string
  versaoConteudo: string
}

/** Uma hora de falhas, ainda no aparelho. Falta enviar enquanto `versao` passa de `enviada`. */
export interface BaldeDeFalhas {
  horaIndice: number
  contagem: ContagemDeFalhas
  ultima: { etapa: EtapaDoRelogio; codigo: string; mensagem: string; emMs: number } | null
  versao: number
  enviada: number
}

/**
 * The keys are hour indexes as text, one bucket per hour.
 */
export interface BaldesDoAparelho {
  baldes: Record<string, BaldeDeFalhas>
}

export const MS_POR_HORA = 3_600_000
export const MAIOR_CONTAGEM = 9_999
const MAIOR_TEXTO_DA_FALHA = 200
const MAIOR_CODIGO = 60
const HORAS_GUARDADAS = 72

/** Horas inteiras desde 1970. */
export const indiceDaHora = (ms: number): number => Math.floor(ms / MS_POR_HORA)
/**
 * The same clock and hour give the same id, as in `r_100`, so sending an hour again reaches the
 * same document instead of creating a second one.
 */
export const idDasFalhas = (dispositivoId: string, horaIndice: number): string => `${dispositivoId}_${horaIndice}`
/**
 * Looks only at the table's own keys, so inherited names such as `toString` are not taken for
 * stages.
 */
export const ehEtapa = (nome: string): nome is EtapaDoRelogio => Object.hasOwn(ETAPAS_DO_RELOGIO, nome)

/** Só as etapas conhecidas que falharam, na ordem em que estavam. */
export const falhasContadas = (contagem: object | null | undefined): [EtapaDoRelogio, number][] =>
  Object.entries(contagem ?? {}).filter(
    (par): par is [EtapaDoRelogio, number] => ehEtapa(par[0]) && Number.isFinite(par[1]) && par[1] > 0,
  )

/**
 * Draws a short code and message from whatever was thrown. `Object(erro)` turns null and undefined
 * into an empty object, so reading the fields cannot fail on them. A numeric `code` is passed over
 * in favour of `name`, and a thrown string becomes the message, with the code `erro`.
 */
function lerErro(erro: unknown): { codigo: string; mensagem: string } {
  const { codigo, code, name, mensagem, message } = Object(erro)
  return {
    codigo: String(codigo || (typeof code === 'string' && code) || name || 'erro').slice(0, MAIOR_CODIGO),
    mensagem: String(mensagem || message || (typeof erro === 'string' ? erro : '')).slice(0, MAIOR_TEXTO_DA_FALHA),
  }
}

/**
 * Returns a new state and leaves the given one untouched, which lets a send in progress keep the
 * bucket it started with. An unknown stage or a time that is not finite returns the same state.
 */
export function registrarFalhaNoBalde(
  estado: BaldesDoAparelho,
  etapa: string,
  erro: unknown,
  agora: number,
): BaldesDoAparelho {
  if (!ehEtapa(etapa) || !Number.isFinite(agora)) return estado
  const horaIndice = indiceDaHora(agora)
  // Old buckets leave only when a new failure is recorded, whether they were sent or not. At hour
  // 101 the limit is 29, so hour 29 stays and hour 28 goes.
  const recentes = Object.entries(estado.baldes).filter(([, balde]) => balde.horaIndice >= horaIndice - HORAS_GUARDADAS)
  const { contagem = {}, versao = 0, enviada = 0 } = estado.baldes[horaIndice] ?? {}
  // The version rises with each failure, even when the count is already at its cap, while
  // `enviada` is carried over. The bucket therefore becomes pending again after having been sent.
  const balde: BaldeDeFalhas = {
    horaIndice,
    contagem: { ...contagem, [etapa]: Math.min(MAIOR_CONTAGEM, (contagem[etapa] ?? 0) + 1) },
    ultima: { etapa, ...lerErro(erro), emMs: Math.floor(agora) },
    versao: versao + 1,
    enviada,
  }
  // The current hour comes last so that it replaces its older copy among the recent ones.
  return { baldes: { ...Object.fromEntries(recentes), [horaIndice]: balde } }
}

/**
 * Filters and trims again because a bucket may come from the device's storage and not straight
 * from `registrarFalhaNoBalde`. Missing texts become empty strings, while a missing last stage or
 * time becomes null.
 */
export const documentoDasFalhas = (
  dispositivoId: string,
  { horaIndice, contagem, ultima }: BaldeDeFalhas,
  { versaoApp, versaoConteudo }: VersoesDoAparelho,
): FalhasDoRelogio => ({
  dispositivoId,
  horaIndice,
  contagem: Object.fromEntries(
    falhasContadas(contagem).map(([etapa, vezes]) => [etapa, Math.min(MAIOR_CONTAGEM, Math.floor(vezes))]),
  ),
  ultimaEtapa: ultima?.etapa ?? null,
  ultimoCodigo: ultima?.codigo.slice(0, MAIOR_CODIGO) ?? '',
  ultimaMensagem: ultima?.mensagem.slice(0, MAIOR_TEXTO_DA_FALHA) ?? '',
  ultimaEmMs: ultima?.emMs ?? null,
  versaoApp: versaoApp.slice(0, MAIOR_CODIGO),
  versaoConteudo: (versaoConteudo ?? '').slice(0, MAIOR_CODIGO),
})
