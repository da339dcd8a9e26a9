import { parcelaNoMes } from '@/beneficios/perfis/descontosRecorrentes'
import { registrosDe } from '@/beneficios/transporte/valeTransporte'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehMes, type Mes, mesesEntre, proximaCompetencia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { contratoSeguinte } from '../rescisao/noContratoDaSaida'
import { repeteSemFim } from './lancamentosDoMes'
import { naturezaDe, rotuloDoLancamento, textoDaQuantia } from './textos'
import type { LancamentoDaPrevia } from './tipos'

export interface LinhaEmAberto {
  /** O que a empresa faria com ela: "pagar" é o que se deve à pessoa, e "descontar", o que ela deve. */
  lado: 'pagar' | 'descontar'
  /** "Acordo em três vezes: 2 parcelas de R$ 1.500,00". */
  texto: string
}

interface DaPessoa {
  /** Todos os que ela tem, de qualquer mês. */
  lancamentos: readonly LancamentoDaPrevia[]
  /** Inteira: o que se lançou depois de uma readmissão é do contrato novo. */
  ficha: Pick<Funcionario, 'descontosRecorrentes' | 'admissao' | 'contratosAnteriores'>
  /** Os que o termo já paga ou desconta: do que se repete, só a parcela do mês da saída. */
  noTermo?: readonly string[]
}

type DescontoDaFicha = NonNullable<Funcionario['descontosRecorrentes']>[number]

/** O que se repete sem fim não é uma dívida. */
function lancadasDepoisDe(lancado: LancamentoDaPrevia, mes: Mes): number {
  const { competencia, recorrente, ate } = lancado
  if (!recorrente) return Number(competencia > mes)
  return ate && !repeteSemFim(lancado) ? mesesEntre([competencia, proximaCompetencia(mes)].sort()[1]!, ate).length : 0
}

function daFichaDepoisDe(desconto: DescontoDaFicha, mes: Mes): number {
  const { inicio, parcelas } = desconto
  const porComecar = ehMes(inicio) && inicio > mes
  const numero = parcelaNoMes(desconto, porComecar ? inicio : mes)
  return numero && parcelas ? parcelas - (porComecar ? 0 : numero) : 0
}

const emParcelas = (descricao: string, faltam: number, centavos: number): string =>
  `${descricao}: ${pluralizar(faltam, 'parcela', 'parcelas')} de ${formatarCentavos(centavos)}`

/**
 * O que fica por pagar e por descontar a quem sai neste dia, além do mês da saída: esse é do termo, e depois dele não há folha que
 * pague nem desconte o resto.
 */
export function emAberto({ lancamentos, ficha, noTermo = [] }: DaPessoa, dia: Dia): LinhaEmAberto[] {
  const mes = dia.slice(0, 7)
  const seguinte = contratoSeguinte(ficha, dia)?.slice(0, 7)
  const lancadas = lancamentos.flatMap((lancado): LinhaEmAberto | [] => {
    const { id, situacao, competencia, descricao, recorrente } = lancado
    const { lado, unidade } = naturezaDe(lancado)
    const doContrato = !seguinte || competencia < seguinte
    const inteiroNoTermo = !recorrente && noTermo.includes(id)
    const faltam = situacao === 'ativo' && doContrato && !inteiroNoTermo ? lancadasDepoisDe(lancado, mes) : 0
    if (!lado || !faltam) return []
    const oQue = descricao || rotuloDoLancamento(lancado)
    return {
      lado: lado === 'provento' ? 'pagar' : 'descontar',
      texto: unidade ? `${oQue}: ${textoDaQuantia(lancado)}` : emParcelas(oQue, faltam, lancado.valorCentavos),
    }
  })
  const daFicha = seguinte ? [] : registrosDe(ficha.descontosRecorrentes)
  return [
    ...lancadas,
    ...daFicha.flatMap((desconto): LinhaEmAberto | [] => {
      const faltam = daFichaDepoisDe(desconto, mes)
      return faltam > 0
        ? { lado: 'descontar', texto: emParcelas(desconto.descricao, faltam, desconto.valorCentavos) }
        : []
    }),
  ]
}

export const textosEmAberto = (linhas: readonly LinhaEmAberto[], lado: LinhaEmAberto['lado']): string[] =>
  linhas.flatMap(linha => (linha.lado === lado ? linha.texto : []))
