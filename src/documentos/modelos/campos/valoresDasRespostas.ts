import { dataPorExtenso } from '@/assinaturas/modelos/camposDaFicha'
import { extenso } from '@/data/texto/extenso'
import type { FormatoDaPergunta, PerguntaDoModelo } from '../modelo'
import { dataDoDocumento, dinheiroEmTexto, type Valores } from './valoresDosCadastros'

export interface RespostaInvalida {
  chave: string
  motivo: string
}

const QUANTIA = /^(\d{1,3}(?:\.\d{3})+|\d+)(?:,(\d{1,2}))?$/

/** Centavos do que se escreveu, ou nulo: "1.5" tanto podia ser um e meio como quinze. */
export function lerDinheiro(texto: string): number | null {
  const [, inteiro, decimais = ''] = QUANTIA.exec(texto.replace(/[R$\s]/g, '')) ?? []
  if (!inteiro) return null
  const centavos = Number(inteiro.replaceAll('.', '')) * 100 + Number(decimais.padEnd(2, '0'))
  return Number.isSafeInteger(centavos) ? centavos : null
}

const NUMERO = /^-?\d+(?:[.,]\d+)?$/
/** "1.500" é mil e quinhentos para quem escreve, e um e meio para quem lê o ponto como vírgula. */
const PODE_SER_MILHAR = /^-?[1-9]\d{0,2}\.\d{3}$/

type Lida = { valor: string; extenso?: string } | { erro: string }

const LER: Readonly<Record<FormatoDaPergunta, (resposta: string, pergunta: PerguntaDoModelo) => Lida>> = {
  texto: valor => ({ valor }),
  longo: valor => ({ valor }),
  data(resposta) {
    const valor = dataDoDocumento(resposta)
    return valor ? { valor, extenso: dataPorExtenso(valor) } : { erro: 'escolha uma data que exista.' }
  },
  dinheiro(resposta) {
    const centavos = lerDinheiro(resposta)
    return centavos === null
      ? { erro: 'escreva o valor como 1.234,56.' }
      : { valor: dinheiroEmTexto(centavos), extenso: extenso(centavos) }
  },
  numero: resposta =>
    NUMERO.test(resposta) && !PODE_SER_MILHAR.test(resposta)
      ? { valor: resposta.replace('.', ',') }
      : { erro: 'escreva só o número.' },
  escolha: (valor, { opcoes = [] }) =>
    opcoes.length && !opcoes.includes(valor) ? { erro: 'escolha uma das opções.' } : { valor },
}

/** O que se respondeu, como sai no papel; a resposta que não serve fica sem valor e diz por quê. */
export function valoresDasRespostas(
  perguntas: readonly PerguntaDoModelo[],
  respostas: Valores,
): { valores: Valores; invalidos: RespostaInvalida[] } {
  const valores: Record<string, string> = {}
  const invalidos: RespostaInvalida[] = []
  for (const pergunta of perguntas) {
    const { chave, rotulo, formato } = pergunta
    const resposta = (respostas[chave] ?? '').trim()
    valores[chave] = ''
    if (!resposta) continue
    const lida = LER[formato](resposta, pergunta)
    if ('erro' in lida) {
      invalidos.push({ chave, motivo: `${rotulo}: ${lida.erro}` })
      continue
    }
    valores[chave] = lida.valor
    if (lida.extenso) valores[`${chave}.extenso`] = lida.extenso
  }
  return { valores, invalidos }
}
