import { emFatias } from '@/data/trabalho/emFatias'
import type { MesCalculado } from '../../calculo/calcularMes'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { type AchadoDoCheckup, achado } from '../checkupDaFolha'

type Dito = string | number | boolean | null | undefined

type Linha = Pick<AchadoDoCheckup, 'nivel' | 'chave'>

interface ComCasos extends Linha, Pick<AchadoDoCheckup, 'corrigeEm'> {
  /** O que se segue a "2 pessoas": "sem salário na ficha". Do que não são pessoas, ou não se diz assim de várias, o singular e o plural. */
  oQue: string | readonly [um: string, varios: string]
}

interface DeCadaPessoa extends ComCasos {
  /** Vazio, não há nada a dizer da pessoa; um texto vai ao lado do nome dela; o resto diz só o nome. */
  caso: (pessoa: PessoaDaPrevia) => Dito
  /** Pergunta-se também por quem sai no mês. */
  comQuemSai?: true
}

interface JaReunida extends ComCasos {
  casos: readonly string[]
}

/** O que não é de ninguém, mas do mês. */
interface NumaFrase extends Linha {
  texto: string | null | undefined
  quantos?: number
}

export type Conferencia = DeCadaPessoa | JaReunida | NumaFrase

/** As conferências de um assunto, na ordem em que se dizem, com o que elas precisam de saber do mês. */
export type Conferencias = (
  contexto: ContextoDaFolha,
  mes: MesCalculado,
) => readonly Conferencia[] | Promise<readonly Conferencia[]>

/** "Ana", "Ana: 8h00 em 17/10" ou "Ana (R$ 900,00)". */
export function comONome(nome: string, dito: Dito): string {
  if (typeof dito !== 'string') return nome
  return dito.startsWith('(') ? `${nome} ${dito}` : `${nome}: ${dito}`
}

export async function conferir(
  assuntos: readonly Conferencias[],
  contexto: ContextoDaFolha,
  mes: MesCalculado,
): Promise<AchadoDoCheckup[]> {
  const linhas = (await emFatias(assuntos, doAssunto => doAssunto(contexto, mes))).flat()
  const deCadaPessoa = linhas.filter(linha => 'caso' in linha)
  const casos = new Map(deCadaPessoa.map(linha => [linha, [] as string[]]))
  const perguntar = (quais: typeof deCadaPessoa) => (pessoa: PessoaDaPrevia) => {
    for (const linha of quais) {
      const dito = linha.caso(pessoa)
      if (dito) casos.get(linha)!.push(comONome(pessoa.func.nome, dito))
    }
  }
  // Uma pessoa de cada vez: passar por milhares de contas a cada conferência é o que mais demoraria.
  await emFatias(mes.pessoas, perguntar(deCadaPessoa))
  await emFatias(mes.saidas, perguntar(deCadaPessoa.filter(({ comQuemSai }) => comQuemSai)))
  return linhas.flatMap((linha): AchadoDoCheckup[] => {
    const { nivel, chave } = linha
    if ('texto' in linha) {
      const { texto, quantos = 1 } = linha
      return texto ? [{ nivel, chave, texto, quantos, casos: [] }] : []
    }
    const { oQue, corrigeEm } = linha
    const [um, varios] = typeof oQue === 'string' ? [`pessoa ${oQue}`, `pessoas ${oQue}`] : oQue
    const seus = 'casos' in linha ? linha.casos : casos.get(linha)!
    return achado(nivel, chave, seus, um, varios).map(feito => ({ ...feito, ...(corrigeEm && { corrigeEm }) }))
  })
}
