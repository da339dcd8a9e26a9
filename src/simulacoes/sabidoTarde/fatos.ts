import { mudancaPorDesfazer } from '@/cadastro/ficha/desfazerMudanca'
import { diaDaSemana, diasDoMes, type Mes, mesesEntre } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { apagarEmLote } from '@/data/gravacao/lote'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { gravarCancelamento, gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { daPessoa, lancarAusencia, lerFicha } from '../escalaEPonto'
import { cuidarDasPessoas } from '../escritorios/tarefas'
import { podeComecar } from '../familias/sortear'
import type { Vida } from '../paraTestes'
import type { Descanso } from '../salarios/mundo'

/* O que acontece a cada par de gêmeos, e como se registra, seja quando for que se sabe. */

type Casa = Vida['casa']

export const MESES_DOS_FATOS = mesesEntre('2026-04', '2026-06')
export const MOTIVO = 'Só agora se soube'
const AUMENTO = 300_00

const LANCAMENTOS = {
  horaExtra: 'horaExtraMes',
  reembolso: 'reembolso',
  desconto: 'descontoAvulso',
  premio: 'premio',
} as const
type Lancamento = keyof typeof LANCAMENTOS
/** Um mês de faltas deixa por descontar o adiantamento, e um aumento deve-se por tudo o que já se pagou: são os que mais se sorteiam. */
const O_QUE_ACONTECE = [
  'falta',
  'faltas',
  'faltas',
  'aumento',
  'aumento',
  ...(Object.keys(LANCAMENTOS) as Lancamento[]),
] as const

export interface Fato {
  mes: Mes
  oQue: (typeof O_QUE_ACONTECE)[number]
  centavos: number
}

export interface Par {
  salario: number
  fatos: Fato[]
  ferias?: Descanso
  /** O prazo de as dar já passou: pagam-se em dobro. */
  vencidas: boolean
}

export const ehLancamento = (oQue: Fato['oQue']): oQue is Lancamento => oQue in LANCAMENTOS

export function sortearPar(sorte: Sorteio): Par {
  const fatos = Array.from({ length: sorte.inteiro(2, 4) }, () => ({
    mes: sorte.um(MESES_DOS_FATOS),
    oQue: sorte.um(O_QUE_ACONTECE),
    centavos: sorte.inteiro(20, 300) * 100,
  }))
  const vendidos = sorte.um([0, 10])
  return {
    salario: sorte.inteiro(20, 50) * 100_00,
    // Cada um só uma vez: dois aumentos somam-se pela ordem em que se registram.
    fatos: fatos.filter(({ oQue }, i) => ehLancamento(oQue) || i === fatos.findIndex(um => um.oQue === oQue)),
    ...(sorte.chance(0.6) && {
      ferias: {
        inicio: podeComecar(`${sorte.um(MESES_DOS_FATOS)}-08`),
        dias: 30 - vendidos,
        vendidos,
        adianta13: false,
      },
    }),
    vencidas: sorte.chance(0.5),
  }
}

export function abrirRegistro(casa: Casa) {
  const { mudarContrato } = cuidarDasPessoas({ casa })

  async function lancar(id: string, funcionarioId: string, { mes: competencia, centavos }: Fato, oQue: Lancamento) {
    const valor = oQue === 'horaExtra' ? { quantidadeMinutos: centavos / 50 } : { valorCentavos: centavos }
    const lancamento = { id, funcionarioId, competencia, natureza: LANCAMENTOS[oQue], descricao: id, ...valor }
    const { recusas } = await gravarLancamentos([lancamento])
    if (recusas.length) throw new Error(`${id}: ${recusas[0]!.erro}`)
    return () => gravarCancelamento(id, MOTIVO)
  }

  async function faltar(id: string, mes: Mes, oQue: 'falta' | 'faltas') {
    const uteis = diasDoMes(mes).filter(dia => diaDaSemana(dia) % 6)
    const dias = oQue === 'falta' ? [uteis[8]!] : uteis
    for (const dia of dias) await lancarAusencia(id, 'falta', dia)
    return async () => {
      const ausencias = await daPessoa<Ausencia>(casa, 'ocorrencias', id)
      const desses = ausencias.filter(({ data }) => dias.includes(data!))
      await apagarEmLote(
        'ocorrencias',
        desses.map(um => um.id),
        MOTIVO,
      )
    }
  }

  async function aumentar(id: string, mes: Mes) {
    const { salarioCentavos } = await lerFicha(casa, id)
    await mudarContrato(id, `${mes}-01`, { salarioCentavos: salarioCentavos! + AUMENTO }, true)
    return async () => {
      const ficha = await lerFicha(casa, id)
      await gravarEdicao('funcionarios', id, ficha, { ...ficha, ...mudancaPorDesfazer(ficha)!.registro })
    }
  }

  let vez = 0
  /** Responde como se desfaz. */
  return async (id: string, fato: Fato): Promise<() => Promise<unknown>> => {
    const { oQue, mes } = fato
    if (ehLancamento(oQue)) return lancar(`${id}-${++vez}`, id, fato, oQue)
    return oQue === 'aumento' ? aumentar(id, mes) : faltar(id, mes, oQue)
  }
}
