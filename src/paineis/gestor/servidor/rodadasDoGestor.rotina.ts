/*
 * Starts the scheduled rounds of each environment. Every five minutes it reads the settings, sends
 * each sector whose day and time have come to rodarNaVez and, on Mondays from eight, joins the
 * latest sector reports into one for whoever runs the company. It holds no state between ticks:
 * repeats are stopped by the day noted with the sector's turn and by looking for a 'diretor'
 * report of the same day.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { type Meios, rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type PartesNoFuso, partesNoFuso } from '@/data/calendario/fuso'
import type { ConfigDoSetorDoGestor } from '../ajustes/configDoGestor'
import { compararGravidade } from '../cobranca'
import { IDS_DOS_SETORES, type SetorDoGestor, setorPeloId, tituloDoSetor } from '../setores'
import type { RelatorioDoGestor } from '../tipos'
import { guardarRelatorio } from './relatorio'
import { lerAjustes } from './rodada'
import { rodarNaVez } from './vezDoSetor'

const SEGUNDA = 1
const HORA_DO_RESUMO = 8
/** Quem dirige lê o principal de cada setor. */
const LINHAS_POR_SETOR = 5

/**
 * True from the set time until the day ends, not just at that minute. "08:30" is 510 minutes, so
 * the 08:35 tick (515) passes, and so do later ones. That way a missed tick is made up by the
 * next, and rodarNaVez refuses the second round of the day.
 */
const chegouAHora = ({ ligado, dias, horario }: ConfigDoSetorDoGestor, { diaSemana, minutosDoDia }: PartesNoFuso) => {
  const [hora = 0, minuto = 0] = horario.split(':').map(Number)
  return ligado && dias.includes(diaSemana) && minutosDoDia >= hora * 60 + minuto
}

/** O último relatório de cada setor ligado, num só. */
async function resumirASemana(
  meios: Meios,
  ambiente: string,
  ligados: readonly SetorDoGestor[],
  marcada: Date,
  dia: Dia,
) {
  const colecao = `orgs/${ambiente}/gestor_relatorios` as const
  const jaFeito: Filtro[] = [
    ['setor', '==', 'diretor'],
    ['dia', '==', dia],
  ]
  // Later ticks of the same Monday stop here.
  if (await meios.banco.contar(colecao, { filtros: jaFeito })) return
  const daSemana = await meios.banco.buscar<RelatorioDoGestor>(colecao, {
    filtros: [['dia', '>=', somarDias(dia, -7)]],
  })
  // em is an ISO timestamp, so comparing text puts the newest first. ultimo is undefined for a
  // sector with no report in the period.
  const ultimos = ligados.map(setor => ({
    setor,
    ultimo: daSemana.filter(um => um.setor === setor).sort((a, b) => (a.em < b.em ? 1 : -1))[0],
  }))
  // Stored lines are already in order of severity, so the first five are the main ones.
  const linhas = ultimos.flatMap(({ ultimo }) => (ultimo?.linhas ?? []).slice(0, LINHAS_POR_SETOR))
  const cabecalho = {
    setor: 'diretor' as const,
    dia,
    em: marcada.toISOString(),
    descartes: [],
    falhas: ultimos.flatMap(({ setor, ultimo }) =>
      ultimo ? (ultimo.falhas ?? []) : { fonte: setorPeloId(setor).agente, motivo: 'não rodou nesta semana' },
    ),
  }
  // The porQue of the sector reports is removed, and redigir sets a new one if the model answers.
  // Lines of equal severity stay in sector order, since sort is stable.
  await guardarRelatorio(meios, ambiente, cabecalho, {
    titulo: tituloDoSetor('diretor'),
    cargo: null,
    tom: 'direto',
    orientacoes: '',
    linhas: linhas.map(({ porQue: _, ...linha }) => linha).sort(compararGravidade),
  })
}

export default rotinaPorAmbiente({
  quando: '*/5 * * * *',
  async executar({ ambiente, marcada }, meios) {
    const { ajusteDe } = await lerAjustes(meios, ambiente)
    const ligados = IDS_DOS_SETORES.filter(setor => ajusteDe(setor).ligado)
    if (!ligados.length) return
    const agora = partesNoFuso(marcada)
    // One at a time and awaited, so rounds due on this tick have stored their reports before the
    // weekly summary reads them.
    for (const setor of ligados)
      if (chegouAHora(ajusteDe(setor), agora))
        await rodarNaVez(meios, ambiente, setor, { agora: marcada, agendadaEm: agora.dataISO })
    if (agora.diaSemana === SEGUNDA && agora.hora >= HORA_DO_RESUMO)
      await resumirASemana(meios, ambiente, ligados, marcada, agora.dataISO)
  },
})
