/*
 * Converts a provider's stored tax record into form values and back, with the checks that come
 * between. On the way in, gaps are filled from what the person declared at registration; on the
 * way out, every answer is normalised and fields that do not apply become null. The stamp of the
 * checked proof depends on comparing the new record with the stored one, so the caller must pass
 * the record as it was read. Nothing is written here: the functions return values and leave the
 * saving to the caller.
 */
import type { Instante, MarcaDeEscrita } from '@nuvem/comum/valores'
import { consultarBase } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { pisValido } from '@/data/texto/documento'
import type { DadosFiscaisDoPrestador, RespostaDeOutraFonte } from '../tipos'
import { respostasDeOutraFonte, respostasDeQuemContribui } from './inss'

/**
 * Same limit as the text field in the window; the cut is repeated when the record is built,
 * whatever the form holds.
 */
const MAIOR_COMPROVANTE = 300
const MAIOR_NOME = 200

export interface FormularioFiscalDoPrestador {
  prestadorId: string
  nit: string
  /**
   * '' means unanswered and is stored as null, which is different from a "no".
   */
  mei: 'sim' | 'nao' | ''
  resposta: RespostaDeOutraFonte
  mes: Mes
  baseCentavos: number
  comprovante: string
  conferido: boolean
}

/** O que está na ficha; onde ela não diz nada, o que a pessoa disse ao se cadastrar, para alguém conferir e salvar. */
export function formularioFiscalDoPrestador(
  prestadorId: string,
  dados: Partial<DadosFiscaisDoPrestador> | null,
  mesAtual: Mes,
): FormularioFiscalDoPrestador {
  // Uses ?? so that a stored false wins over a declared true. Only null or undefined falls back to
  // the registration.
  const ehMei = dados?.ehMei ?? dados?.declaradoNoCadastro?.ehMei
  // The NIT falls back on an empty string too. The answer about another source is never prefilled
  // from the registration: it stays 'nao_sei' until someone records it, since it affects the
  // discount. A stored month is kept even when it is past.
  return {
    prestadorId,
    nit: dados?.nit || dados?.declaradoNoCadastro?.nit || '',
    mei: typeof ehMei === 'boolean' ? (ehMei ? 'sim' : 'nao') : '',
    resposta: dados?.outraFonte ?? 'nao_sei',
    mes: dados?.outraFonteMes ?? mesAtual,
    baseCentavos: dados?.outraFonteBaseCentavos ?? 0,
    comprovante: dados?.comprovanteDescricao ?? '',
    conferido: !!dados?.comprovanteConferidoEm,
  }
}

/** O que o formulário traz preenchido e ainda não está na ficha. */
export const declaradoAConferir = (dados: Partial<DadosFiscaisDoPrestador> | null): string[] => [
  ...(!dados?.nit && dados?.declaradoNoCadastro?.nit ? ['o NIT'] : []),
  ...(typeof dados?.ehMei !== 'boolean' && typeof dados?.declaradoNoCadastro?.ehMei === 'boolean'
    ? [dados.declaradoNoCadastro.ehMei ? 'que é MEI' : 'que não é MEI']
    : []),
]

/**
 * The facts a check vouches for. NIT and MEI are not among them, so correcting those keeps the
 * existing stamp.
 */
const FATOS = ['outraFonte', 'outraFonteMes', 'outraFonteBaseCentavos', 'comprovanteDescricao'] as const

/** O que se grava por cima do que havia; o carimbo da conferência só muda quando muda o que se conferiu. */
export function dadosFiscaisDoPrestador<Carimbo extends Instante | MarcaDeEscrita | string>(
  formulario: FormularioFiscalDoPrestador,
  atual: Partial<DadosFiscaisDoPrestador> | null,
  autor: { nome: string; uid: string },
  agoraIso: string,
  carimbo: Carimbo,
): Omit<Partial<DadosFiscaisDoPrestador>, 'id' | 'comprovanteConferidoEm'> & {
  comprovanteConferidoEm?: Carimbo | null
} {
  const { prestadorId, nit, mei, mes, baseCentavos, comprovante, conferido } = formulario
  // Tested at run time as well, so an answer that is not in the list is stored as 'nao_sei'.
  const resposta = respostasDeOutraFonte.includes(formulario.resposta) ? formulario.resposta : 'nao_sei'
  const contribui = respostasDeQuemContribui.includes(resposta)
  const nome = autor.nome.slice(0, MAIOR_NOME)
  // Normalised before the comparison below, so retyping the proof with extra spaces does not count
  // as a change. Month and proof are kept only for someone who contributes elsewhere, and the
  // amount only for 'sim_em_parte'.
  const dados = {
    prestadorId,
    nit: soDigitos(nit) || null,
    ehMei: mei ? mei === 'sim' : null,
    outraFonte: resposta,
    outraFonteMes: contribui ? mes : null,
    outraFonteBaseCentavos: resposta === 'sim_em_parte' ? baseCentavos : null,
    comprovanteDescricao: (contribui && comprovante.trim().slice(0, MAIOR_COMPROVANTE)) || null,
    atualizadoPor: nome,
    atualizadoEmIso: agoraIso,
  }
  // Unticking, or an answer that needs no proof, clears the stamp together with its author, so an
  // old check cannot come back with a later answer.
  if (!contribui || !conferido)
    return { ...dados, comprovanteConferidoEm: null, comprovanteConferidoPor: null, comprovanteConferidoPorUid: null }
  // Missing and null compare as equal. With 100000 cents stored and 100000 in the form the check
  // stands; with 1 in the form it is a new one.
  const jaConferido =
    !!atual?.comprovanteConferidoEm && FATOS.every(fato => (atual[fato] ?? null) === (dados[fato] ?? null))
  // Leaves the three stamp fields out altogether, so that writing over the record keeps who
  // checked it and when. Returning them as null would erase that.
  if (jaConferido) return dados
  return {
    ...dados,
    comprovanteConferidoEm: carimbo,
    comprovanteConferidoPor: nome,
    comprovanteConferidoPorUid: autor.uid,
  }
}

/**
 * Gives '' when the value yields no date, so the sentence built around it never prints null or
 * undefined.
 */
export const dataDoComprovante = (valor: unknown): string => diaBr(valor) || ''

/**
 * Feeds a hint in the window, not an error, so a low amount can still be saved.
 */
export function abaixoDoSalarioMinimo(valorCentavos: number, competencia: string, base: BaseParaCalculo): boolean {
  // Zero, an amount that is not a whole number of cents and a malformed month such as 2026-13 all
  // give false, without consulting the base.
  if (!Number.isSafeInteger(valorCentavos) || valorCentavos <= 0 || !ehMes(competencia)) return false
  const minimo = consultarBase({ chave: 'folha.salario_minimo', data: competencia }, base)
  // Strictly below: with a minimum of 162100 cents, 162099 is flagged and 162100 is not. When the
  // base has no value for the month, nothing is flagged.
  return minimo.tipo === 'valor' && typeof minimo.valor === 'number' && valorCentavos < minimo.valor
}

/** A primeira coisa que falta; vazia quando se pode gravar. */
export function erroDosDadosFiscais(form: FormularioFiscalDoPrestador): { campo: string; frase: string } | null {
  const contribui = respostasDeQuemContribui.includes(form.resposta)
  // An empty NIT passes, as it may be filled in later; only one that was typed has to be valid.
  if (form.nit.trim() && !pisValido(form.nit))
    return { campo: 'nit', frase: 'O NIT não confere — são 11 números (o mesmo do PIS/NIS).' }
  if (form.resposta === 'sim_em_parte' && form.baseCentavos <= 0)
    return {
      campo: 'baseCentavos',
      frase: 'Informe o salário de contribuição da pessoa na outra fonte neste mês (a base do INSS no contracheque).',
    }
  // The proof is demanded only along with the tick. A declaration can be saved unchecked, and
  // outraFonteDoRecibo then keeps applying the full rule.
  if (contribui && form.conferido && !form.comprovante.trim())
    return {
      campo: 'comprovante',
      frase: 'Diga qual é o comprovante conferido (ex.: contracheque de 10/2026 da empresa X).',
    }
  return null
}
