import type { Banco, Busca } from '@nuvem/servidor/banco'
import { type Dia, ehDiaIso, type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { USO_DA_PLATAFORMA, USO_SEM_AMBIENTE } from '@/data/medicao/lote'
import { agregarDias, juntarAgregados, lerAgregado } from '../agregado'

const LOTES_DE_CADA_VEZ = 500

const caminhoDoMes = (orgId: string, mes: Mes) => `uso_dados_mes/${orgId}_${mes}`

const donosDoUso = async (banco: Banco): Promise<string[]> => [
  ...(await banco.buscar('orgs')).map(({ id }) => id),
  USO_DA_PLATAFORMA,
  USO_SEM_AMBIENTE,
]

const lotesDe = (banco: Banco, orgId: string, filtros: NonNullable<Busca['filtros']>, limite?: number) =>
  banco.buscar<{ dia: unknown }>('uso_dados', {
    filtros: [['orgId', '==', orgId], ...filtros],
    ...(limite && { limite }),
  })

/**
 * Soma de novo o mês de cada cliente, desde o primeiro dia até este, o mesmo para todos: um aparelho que dormiu manda de
 * manhã o que contou na véspera.
 */
export async function consolidarMes(banco: Banco, ate: Dia): Promise<void> {
  const mes = ate.slice(0, 7)
  for (const orgId of await donosDoUso(banco)) {
    const lotes = await lotesDe(banco, orgId, [
      ['dia', '>=', `${mes}-01`],
      ['dia', '<=', ate],
    ])
    const agregado = agregarDias(lotes)[orgId]
    if (agregado) await banco.gravar(caminhoDoMes(orgId, mes), { ...agregado, mes, consolidadoAte: ate })
  }
}

/** Quem grava o lote é um aparelho: o dia pode não ser um dia. */
const mesDoLote = ({ dia }: { dia: unknown }): Mes => (ehDiaIso(dia) ? dia.slice(0, 7) : '')

/** Dos meses antes do passado fica só a soma: os lotes de todos os aparelhos cresceriam para sempre. */
export async function fecharMesesAntigos(banco: Banco, hoje: Dia): Promise<void> {
  const antesDe = `${mesAnterior(hoje.slice(0, 7))}-01`
  for (const orgId of await donosDoUso(banco))
    for (;;) {
      const lotes = await lotesDe(banco, orgId, [['dia', '<', antesDe]], LOTES_DE_CADA_VEZ)
      if (!lotes.length) break
      // A soma e os lotes que entram nela mudam juntos: interrompido, nada se perde nem se conta duas vezes.
      for (const [mes, doMes] of agruparPor(lotes, mesDoLote))
        await banco.transacao(async t => {
          for (const { id } of doMes) t.apagar(`uso_dados/${id}`)
          if (!mes) return
          const guardado = await t.ler<{ fechado?: boolean }>(caminhoDoMes(orgId, mes))
          const jaFechado = lerAgregado(guardado?.fechado ? guardado : null)
          t.gravar(caminhoDoMes(orgId, mes), {
            ...juntarAgregados(jaFechado, ...Object.values(agregarDias(doMes))),
            orgId,
            mes,
            consolidadoAte: ultimoDiaDoMes(mes),
            fechado: true,
          })
        })
    }
}
