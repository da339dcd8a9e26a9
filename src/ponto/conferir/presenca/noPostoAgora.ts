import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { BatidasPorPessoa } from '@/escalas/batidas/batidasReunidas'
import type { MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { daPessoa } from '@/escalas/batidas/registrosDoPonto'
import { umaLotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import { leitorDasLinhas, type PedidoDaPresenca, type PresencaDaPessoa } from './presencaAoVivo'
import { type TurnoEmAberto, turnosAbertos } from './turnosAbertos'

interface Pedido extends PedidoDaPresenca {
  /** De quem se veem as batidas e a lotação. */
  apuraveis: PedidoDaPresenca['funcionarios']
  pontos: BatidasPorPessoa
  agora: Date
}

/**
 * Quem está no posto a esta hora, seja de que dia for o turno. Também quem já não tem lotação, e só falta bater a saída: no quadro
 * do dia não há linha para ele.
 */
export function noPostoAgora(
  pedido: Pedido,
  quadro: readonly PresencaDaPessoa[],
  memoria?: MemoriaPorPessoa<TurnoEmAberto[]>,
) {
  const { apuraveis, escalas, postos, pontos, hoje, agora, pertenceEmpresa = () => true } = pedido
  const funcionarios = apuraveis.filter(ficha => pertenceEmpresa(empresaNoMes(ficha, hoje.slice(0, 7))))
  const ontem = somarDias(hoje, -1)
  const fichas = mapaPorId(funcionarios)
  const linhas = new Map(quadro.map(linha => [linha.funcionarioId, linha]))
  const linhaDe = leitorDasLinhas(pedido)
  const semLinha = (id: string): PresencaDaPessoa => {
    const ficha = fichas.get(id)!
    const ultima = umaLotacaoNoPeriodo(daPessoa(escalas, id), ficha, { de: ontem, ate: hoje })
    return linhaDe(ficha, ultima ?? ({ id, funcionarioId: id, postoId: '' } satisfies Partial<Lotacao> as Lotacao))
  }
  const abertos = turnosAbertos({ funcionarios, escalas, postos, batidas: pontos, agora: +agora, memoria }).map(
    ({ funcionarioId: id, inicio }) => ({ inicio, linha: linhas.get(id) ?? semLinha(id) }),
  )
  const desde = (inicio: string) => {
    const dia = diaNoFuso(inicio)
    return `${dia === ontem ? 'ontem' : diaEMes(dia)}, ${horaDoInstante(inicio)}`
  }
  return {
    pessoas: abertos.map(({ linha }) => linha),
    /** Desde quando, de quem entrou num turno que não é o de hoje: a situação do dia não o diz. */
    desdeOntem: new Map(
      abertos.flatMap(({ inicio, linha }) =>
        diaNoFuso(inicio) < hoje && !linha.horaEntrada ? [[linha.funcionarioId, desde(inicio)]] : [],
      ),
    ) as ReadonlyMap<string, string>,
  }
}
