/*
 * Turns signature data into the short texts that screens and paper share, and builds the company's
 * signature block for print.
 */
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { dataHoraBr, diaEMes } from '@/data/calendario/textos'
import type { AssinanteDoPapel } from '@/data/papel/blocos'
import type { AssinaturaDaEmpresaNoTermo } from '../tipos'

export const CARGO_PADRAO_DO_EVENTO = 'Coordenador do evento'

const ORIGENS: Readonly<Record<string, string>> = {
  link: 'pelo link, no celular',
  tablet: 'no aplicativo',
  central: 'na central',
}

/**
 * The own-key check stops a value such as "toString" from matching something inherited. Null and
 * unknown origins read as "assinatura-padrão".
 */
export const textoDaOrigemDaAssinatura = (origem: string | null | undefined): string =>
  (origem && Object.hasOwn(ORIGENS, origem) && ORIGENS[origem]) || 'assinatura-padrão'

/**
 * An unreadable instant gives an empty text, which callers that filter their parts then drop.
 */
export const dataHoraCurta = (instante: unknown): string =>
  paraMs(instante) === null ? '' : `${diaEMes(instante)} às ${horaDoInstante(instante)}`

export const horaCurta = (instante: unknown): string => horaDoInstante(instante) || '—'

export function blocoDaAssinaturaDaEmpresa(
  assinatura: AssinaturaDaEmpresaNoTermo | null | undefined,
  empresaNome: string | null | undefined,
): AssinanteDoPapel {
  // A missing or blank company name becomes "contratada", so the label reads "Pela contratada".
  const empresa = empresaNome?.trim() || 'contratada'
  const rotuloVazio = `Pela ${empresa}`
  // Unsigned, the block has no name or details and keeps only the label for the empty line.
  if (!assinatura) return { nome: '', detalhes: [], rotuloVazio }
  const { rubricaDataUrl, nome, cargo, em, origem } = assinatura
  return {
    rubricaDataUrl,
    nome: nome ?? '',
    cargo: `${cargo ? `${cargo} — ` : ''}pela ${empresa}`,
    detalhes: [
      paraMs(em) !== null && `Assinado em ${dataHoraBr(em)}`,
      origem && `Assinado ${textoDaOrigemDaAssinatura(origem)}`,
    ].filter(d => !!d) as string[],
    rotuloVazio,
  }
}

/** Nome e sobrenome: é o que identifica quem respondeu pelo termo. */
export const nomeCompleto = (nome: string): boolean => nome.trim().length >= 5 && nome.trim().includes(' ')
