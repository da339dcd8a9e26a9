/*
 * Builds the answers that a withholding rule of the law can give: a value, a "no" or a pendency
 * carrying its reason. `leiDoFato` looks up one key on the day its date rule points to and returns
 * helpers bound to that same day and source, so whatever is read through them belongs to a single
 * date. Lookup results that are not usable values are turned into pendencies prefixed with their
 * subject, which keeps the cause readable at the end of the chain. The input checks return null
 * when nothing stops the calculation, so they can be chained with `??`.
 */
import {
  consultarBaseNaData,
  consultarPelaDataDoFato,
  falhaDaBase,
  type OpcoesDaConsulta,
  type PendenciaDaBase,
  type ResultadoDaBase,
  respostaNao,
  respostaValor,
  type ValorDaConsulta,
} from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ehCredito, type TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { taxaEmTexto } from '@/data/texto/numeros'
import { inteiroNaoNegativo } from '../../fatura/fatos'
import { valorNoDia } from '../parametrosLegais'
import type { DeducoesDaNota } from '../tipos'
import type { FatosDaNota } from './fatosDaNota'

export type PartesDoPcc = { csll: number; cofins?: number; pis?: number }

export interface ValorPelaLei {
  id: TributoRetido | 'orgao_federal'
  baseCentavos: number
  /**
   * Parts per million: 10_000 is 1% and 46_500 is 4.65%.
   */
  aliquotaPpm: number
  valorCentavos: number
  partes?: PartesDoPcc & { ir?: number }
  deducoes?: DeducoesDaNota
  codigoDarf: string | null
  dataDoFato: Dia
  previsao: boolean
  arredondamento: string
  ehCredito: boolean
}

export type RespostaDaLei = ResultadoDaBase<ValorPelaLei>
export type NumeroDaLei = ValorDaConsulta<number> | PendenciaDaBase

export const faltaNoCadastro = (motivo: string): PendenciaDaBase => falhaDaBase(motivo, 'quem_digitou', false)
export const decideOContador = (motivo: string): PendenciaDaBase => falhaDaBase(motivo, 'contador', false)
export const contaNaoFechou = (deQue: string): PendenciaDaBase =>
  falhaDaBase(`a conta ${deQue} não fechou (número fora do intervalo)`, 'plataforma', true)

export const SEM_REGIME = faltaNoCadastro('o regime da empresa que emite não está na ficha')
export const SEM_SERVICO = faltaNoCadastro('o contrato não tem um serviço fiscal com o item da LC 116')

export const brutoInvalido = ({ brutoCentavos }: FatosDaNota): PendenciaDaBase | null =>
  inteiroNaoNegativo(brutoCentavos) === null
    ? falhaDaBase('o valor da nota não é um valor em reais válido', 'quem_digitou', true)
    : null

/**
 * The amount is checked first, so an invalid amount hides a missing type of customer until it is
 * corrected.
 */
export const semBrutoOuTomador = (fatos: FatosDaNota): PendenciaDaBase | null =>
  brutoInvalido(fatos) ??
  (fatos.tomador.tipo
    ? null
    : faltaNoCadastro('o tipo de tomador não está no cadastro do contrato — sem ele não se sabe quem retém'))

export const prestadorDoSimples = ({ prestador: { regime } }: FatosDaNota): boolean =>
  regime === 'simples' || regime === 'mei'

/**
 * A pendency keeps its other fields and gains the subject in front of its reason. A "no" becomes a
 * pendency too, since a number was needed here, and its reasoning trail goes along.
 */
function propagar(assunto: string, resposta: Exclude<ResultadoDaBase, ValorDaConsulta>): PendenciaDaBase {
  return resposta.tipo === 'pendente'
    ? { ...resposta, motivo: `${assunto}: ${resposta.motivo}` }
    : falhaDaBase(`${assunto}: ${resposta.porque}`, 'plataforma', false, resposta.memoria)
}

/**
 * Accepts whole numbers from zero up. Zero is a value and passes; anything else that arrives as a
 * "value" becomes a pendency instead of entering the arithmetic.
 */
export function comoNumero(assunto: string, resposta: ResultadoDaBase): NumeroDaLei {
  if (resposta.tipo !== 'valor') return propagar(assunto, resposta)
  const valor = inteiroNaoNegativo(resposta.valor)
  return valor === null
    ? falhaDaBase(`${assunto}: o valor recebido não é um número — a conta para até ser corrigido`, 'plataforma', true)
    : { ...resposta, valor }
}

type Apurado = Pick<ValorPelaLei, 'id' | 'valorCentavos' | 'arredondamento'> & Partial<ValorPelaLei>

/** A alíquota no dia que a chave dela manda olhar; tudo o mais da mesma retenção se lê nesse dia. */
export function leiDoFato(chave: string, fatos: FatosDaNota, fonte?: BaseParaCalculo, opcoes?: OpcoesDaConsulta) {
  const { r: resposta, dia, previsao } = consultarPelaDataDoFato(chave, fatos.datas, fonte, opcoes)
  return {
    resposta,
    dia,
    // These later reads use the day already found, not the date rule of the other key, and
    // `opcoes` does not reach them.
    numero: (outra: string, assunto: string) => comoNumero(assunto, consultarBaseNaData(outra, dia, fonte)),
    texto(outra: string): string | null {
      const valor = valorNoDia(outra, dia, fonte)
      return typeof valor === 'string' ? valor : null
    },
    /** Só dispensa se a Base tem a regra naquele dia. */
    dispensa(regra: string, assunto: string, porque: string): RespostaDaLei {
      const lida = consultarBaseNaData(regra, dia, fonte, { comoRegra: true })
      // Without the exemption rule on that day the answer is a pendency, not a "no": a missing
      // rule must not pass for an exemption.
      return lida.tipo === 'valor' ? respostaNao(porque, lida.memoria) : propagar(assunto, lida)
    },
    retem(
      aliquota: ValorDaConsulta<number>,
      apurado: Apurado,
      passos: ValorDaConsulta['memoria'] = [],
      detalhe = '',
    ): RespostaDaLei {
      // `apurado` is spread last, so a narrower base, a DARF code or the parts it brings replace
      // the defaults above it. The federal body id is tested before `ehCredito`, whose argument is
      // one of the withheld taxes.
      const valor: ValorPelaLei = {
        baseCentavos: fatos.brutoCentavos,
        aliquotaPpm: aliquota.valor,
        codigoDarf: null,
        dataDoFato: dia,
        previsao,
        ehCredito: apurado.id === 'orgao_federal' || ehCredito(apurado.id),
        ...apurado,
      }
      const conta = `${taxaEmTexto(aliquota.valor)} de ${formatarCentavos(valor.baseCentavos)} = ${formatarCentavos(valor.valorCentavos)}`
      // The trail runs in reading order: where the rate came from, the intermediate steps, then
      // the closing sum, such as 4.65% of R$ 1,000.00 = R$ 46.50.
      const memoria = [...aliquota.memoria, ...passos, { texto: detalhe ? `${conta} (${detalhe})` : conta }]
      return respostaValor(valor, aliquota.degrau, aliquota.linhaId, memoria)
    },
  }
}

export type LeiDoFato = ReturnType<typeof leiDoFato>
