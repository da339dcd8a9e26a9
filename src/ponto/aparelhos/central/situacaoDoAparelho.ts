/*
 * Derives a device's kind, name, status, version state and fitness for clean-up from its stored
 * fields. The functions keep no state: the current time, the manifest and the page version arrive
 * as arguments, so a caller that passes one instant throughout gets answers that agree. Devices
 * may be partial, and absent dates have a defined outcome instead of an error.
 */
import { paraMs } from '@/data/calendario/fuso'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import type { ManifestoDosApps } from '@/shell/linkDoApk'
import { haQuantoTempo, MS_POR_DIA, MS_POR_MINUTO, quandoFoi } from '../tempo'

/**
 * The keys also form the AbaDoAparelho type, and their order is the tab order on the page.
 */
export const ESPECIES_DE_APARELHO = {
  ponto: { rotulo: 'Relógio de ponto', aba: 'Relógios de ponto' },
  eventos: { rotulo: 'Quiosque de eventos', aba: 'Quiosques de eventos' },
  campo: { rotulo: 'App de campo', aba: 'App de campo' },
  navegador: { rotulo: 'Navegador', aba: 'Navegadores' },
}

export type AbaDoAparelho = keyof typeof ESPECIES_DE_APARELHO

export const CONECTADO_MS = 10 * MS_POR_MINUTO
/**
 * Measured from the latest of last access, exit and first access. A device with none of them
 * counts from zero, so unless blocked it qualifies for clean-up.
 */
const SUMIDO_MS = 30 * MS_POR_DIA

/**
 * dispositivoTipo wins over tipo: a 'relogio' marked 'eventos' lands under events. Other or absent
 * values end up as 'navegador'.
 */
export function abaDoAparelho({ dispositivoTipo, tipo }: Partial<Aparelho>): AbaDoAparelho {
  if (dispositivoTipo === 'eventos' || dispositivoTipo === 'ponto') return dispositivoTipo
  return tipo === 'relogio' ? 'ponto' : tipo === 'campo' ? 'campo' : 'navegador'
}

/**
 * Trimming before each || lets a name made of blanks fall through to the next candidate.
 */
export const nomeDoAparelho = ({ usuarioNome, apelido, modelo }: Partial<Aparelho>): string =>
  usuarioNome?.trim() || apelido?.trim() || modelo?.trim() || 'aparelho sem nome'

export interface SituacaoDoAparelho {
  chave: 'bloqueado' | 'saiu' | 'conectado' | 'semSinal'
  rotulo: string
  tom: Tom
  detalhe: string
}

/**
 * The order of the tests is the rule: a block hides any other state, an exit is weighed before a
 * recent signal, and what is left is either connected or silent.
 */
export function situacaoDoAparelho(aparelho: Partial<Aparelho>, agora: number): SituacaoDoAparelho {
  if (aparelho.bloqueado === true) {
    const detalhe = 'Bloqueado aqui na Central: a tela do aparelho fica coberta e nada funciona.'
    return { chave: 'bloqueado', rotulo: 'Bloqueado', tom: 'grave', detalhe }
  }
  const sinal = paraMs(aparelho.ultimoAcesso)
  const saida = paraMs(aparelho.sessaoEncerradaEm)
  // A tie counts as an exit, and with no last access the exit is compared with 0 and wins. A later
  // access cancels it: exit 11 minutes ago and signal 10 minutes ago gives 'Conectado'.
  if (saida !== null && saida >= (sinal ?? 0)) {
    const [rotulo, como] =
      aparelho.sessaoEncerradaPor === 'fechou'
        ? ['Fechou o navegador', 'Fechou o navegador']
        : ['Saiu', 'Tocou em Sair']
    return { chave: 'saiu', rotulo, tom: 'neutro', detalhe: `${como} ${quandoFoi(saida, agora)}.` }
  }
  // The limit is inclusive, so a signal exactly 10 minutes old still counts as connected.
  if (sinal !== null && agora - sinal <= CONECTADO_MS)
    return { chave: 'conectado', rotulo: 'Conectado', tom: 'ok', detalhe: `Deu sinal ${haQuantoTempo(sinal, agora)}.` }
  const detalhe =
    sinal === null
      ? 'Nunca deu sinal.'
      : `Último sinal ${quandoFoi(sinal, agora)} — desligado, sem rede ou fechado sem conseguir avisar.`
  return { chave: 'semSinal', rotulo: 'Sem sinal', tom: 'atencao', detalhe }
}

export const ehAplicativo = ({ versaoApp }: Partial<Aparelho>): boolean => !!versaoApp && versaoApp !== 'navegador'

/** Se há um pacote mais novo que o instalado. O que nem sabe dizer a sua compilação é dos antigos. */
export function cascaAtrasada(
  aparelho: Partial<Aparelho>,
  manifesto: Pick<ManifestoDosApps, 'versionCode'> | null,
): boolean {
  if (!manifesto || !ehAplicativo(aparelho)) return false
  // Takes the digits in the closing brackets: '2.3 (56)' gives 56, which is below a manifest of 57
  // and so outdated. 'app (versão antiga)' has no digits there, does not match, and counts as
  // outdated too.
  const compilacao = /\((\d+)\)\s*$/.exec(aparelho.versaoApp!)?.[1]
  return !compilacao || Number(compilacao) < manifesto.versionCode
}

export function textoDoConteudo({ atualizar, versaoConteudo }: Partial<Aparelho>, atual: string | null): string {
  // A pending request outranks the version comparison. When atual is null, a reported version
  // reads as 'conteúdo anterior'.
  if (atualizar === true) return 'atualização pendente'
  if (!versaoConteudo) return 'conteúdo não informado'
  return versaoConteudo === atual ? 'conteúdo de hoje' : 'conteúdo anterior'
}

/** Zero para o que não tem data nenhuma. */
const vistoPorUltimo = ({ ultimoAcesso, sessaoEncerradaEm, primeiroAcesso }: Partial<Aparelho>): number =>
  Math.max(...[ultimoAcesso, sessaoEncerradaEm, primeiroAcesso].map(instante => paraMs(instante) ?? 0))

/** Excluir um bloqueado tiraria o bloqueio: ele nunca entra na limpeza. */
export const estaSumido = (aparelho: Partial<Aparelho>, agora: number): boolean =>
  aparelho.bloqueado !== true && agora - vistoPorUltimo(aparelho) > SUMIDO_MS
