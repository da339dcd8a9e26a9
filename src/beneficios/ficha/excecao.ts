/*
 * Validates a person's benefit exception and turns the draft into the stored record. The check
 * returns the first problem found, as a sentence; the conversion tests little more than the start
 * month and the presence of a value, so the check has to run first.
 */
import type { ExcecaoDeBeneficio } from '@/cadastro/tipos'
import { ehMes } from '@/data/calendario/dias'
import { excecaoTemValor, VALORES_DA_EXCECAO, valeComoNumero } from '../perfis/perfis'

export type RascunhoDaExcecao = Partial<ExcecaoDeBeneficio>

const LETRAS_DO_MOTIVO = 10
const frase = (texto: string) => `Exceção de benefício: ${texto}`

/** O que falta para guardar a exceção; nulo quando está certa ou quando não há nenhuma. */
export function conferirExcecaoDeBeneficio(excecao: RascunhoDaExcecao | null | undefined): string | null {
  const motivo = excecao?.motivo?.trim() ?? ''
  // A draft with no values, reason or start month counts as no exception, so an untouched form can
  // be saved.
  if (!excecao || (!excecaoTemValor(excecao) && !motivo && !excecao.de)) return null
  // Comes before the general value check so that a unit without its amount gets the specific
  // message. Zero does not do here, although it is a valid value elsewhere.
  if (excecao.vaUnidade && !((excecao.vaValorCentavos ?? 0) > 0))
    return frase('para mudar o "VA é por", preencha também o valor do VA da exceção.')
  if (!excecaoTemValor(excecao)) return frase('preencha pelo menos um valor (VT, VR ou VA), ou apague a exceção.')
  if (!ehMes(excecao.de)) return frase('diga a partir de que mês ela vale.')
  if (excecao.ate && !ehMes(excecao.ate)) return frase('o mês final está inválido.')
  // Both months have passed `ehMes`, so comparing them as text follows the calendar: '2026-04' <
  // '2026-05'. Equal months pass, as a one-month exception.
  if (excecao.ate && excecao.ate < excecao.de) return frase('o mês final é antes do inicial.')
  return motivo.length < LETRAS_DO_MOTIVO
    ? frase('escreva o motivo (pelo menos 10 letras) — fica no histórico da ficha.')
    : null
}

/** A exceção como se guarda, já conferida; nula quando nenhum valor ficou preenchido. */
export function excecaoParaGravar(
  excecao: RascunhoDaExcecao | null | undefined,
  por: string,
  em: string,
): ExcecaoDeBeneficio | null {
  if (!excecao?.de || !excecaoTemValor(excecao)) return null
  const { de, ate, vaUnidade, motivo = '' } = excecao
  // Blank or non-numeric fields are left out instead of being stored empty; the rest are rounded
  // to whole numbers.
  const valores = VALORES_DA_EXCECAO.flatMap(campo => {
    const valor = excecao[campo]
    return valeComoNumero(valor) ? [[campo, Math.round(valor)]] : []
  })
  return {
    de,
    ...(ate && { ate }),
    motivo: motivo.trim(),
    ...Object.fromEntries(valores),
    ...((vaUnidade === 'dia' || vaUnidade === 'mes') && { vaUnidade }),
    por,
    em,
  }
}
