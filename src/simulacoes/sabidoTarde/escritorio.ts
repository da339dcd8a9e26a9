import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { mesPago } from '@/acontecimentos/paraTestes'
import { type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { lerAcertos } from '@/folha/diferencas/servidor/conferirDiferencas'
import { quemMudou } from '@/folha/fechamento/fechar/quemRecalcular'
import { mudarFechamento } from '@/folha/fechamento/usePedidoDoFechamento'
import { idDaFolhaFechada } from '@/folha/folhaFechada'
import type { Vida } from '../paraTestes'
import { EMPRESA } from '../salarios/escritorio'
import { MOTIVO } from './fatos'

/* Quem fecha as folhas, e as corrige depois de pagas por onde a Pré-folha deixa. */

export const JEITOS = ['só ela', 'todo mundo', 'as marcadas', 'sem reabrir'] as const
export type Jeito = (typeof JEITOS)[number]
type Gravar = () => Promise<unknown>

export function abrirFolhas(casa: Vida['casa']) {
  const { banco, servidor } = casa
  const pagas = new Map<Mes, ReturnType<typeof mesPago>>()
  const fecharFolha = (mes: Mes, escolhidos?: string[]) =>
    casa.fecharFolha(mes, EMPRESA, `${proximaCompetencia(mes)}-05`, [], '', escolhidos)

  /** As marcas com que a janela de fechar começa. */
  async function marcadas(competencia: Mes) {
    const pedido = { competencia, empresaId: EMPRESA, hoje: hoje() }
    const contexto = await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, pedido)
    const { pessoas } = await calcularMes(contexto)
    const mudaram = quemMudou({ contexto, pessoas }, true, await lerAcertos(banco, AMBIENTE_DE_TESTE, competencia))
    return mudaram.flatMap(({ id, deSaida }) => (deSaida ? id : []))
  }

  const fecharSoAsMarcadas = async (mes: Mes) => fecharFolha(mes, await marcadas(mes))

  async function reabrirOMes(mes: Mes, gravar: Gravar, deTodos: boolean) {
    await mudarFechamento({ id: idDaFolhaFechada(mes, EMPRESA), acao: 'reabrir', motivo: MOTIVO })
    await gravar()
    await servidor.gatilhos.esperar()
    // Paga a alguém a diferença de um aumento, a recusa manda fechar "Só as pessoas marcadas".
    if (deTodos) await fecharFolha(mes).catch(() => fecharSoAsMarcadas(mes))
    else await fecharSoAsMarcadas(mes)
  }

  /** "Corrigir sem reabrir", em cada mês que a Pré-folha manda rever: lança-se o que propõe, e reabre-se quem diz. */
  async function rever(mesAberto: Mes): Promise<void> {
    let reabertas = 0
    for (const doMes of pagas.values()) {
      if (!(await doMes.aRever(mesAberto)).length) continue
      const ditos = await doMes.corrigirSemReabrir()
      const porReabrir = ditos.flatMap(([id, oQue]) => (oQue.includes('reabra só esta pessoa') ? id : []))
      for (const id of new Set(porReabrir)) await doMes.reabrirEFecharSo(id)
      reabertas += porReabrir.length
    }
    if (reabertas) await rever(mesAberto)
  }

  return {
    pagas,
    async corrigir(mes: Mes, id: string, gravar: Gravar, jeito: Jeito) {
      if (jeito === 'sem reabrir') await gravar()
      else if (jeito === 'só ela') await pagas.get(mes)!.reabrirEFecharSo(id, gravar)
      else await reabrirOMes(mes, gravar, jeito === 'todo mundo')
      await servidor.gatilhos.esperar()
    },
    async fechar(mes: Mes) {
      await rever(mes)
      await fecharFolha(mes)
      pagas.set(mes, mesPago(casa, mes, EMPRESA))
    },
  }
}
