/*
 * Carries a change of hours in a posting over to the shifts already published from it, then brings
 * alarms and extras into line. `desdeQuando` finds the first day affected, which both decides
 * whether to run and limits the shifts read. A first transaction rewrites the hours and returns
 * the days it touched. Only if some of those are today or earlier does a second transaction settle
 * the alarms, followed by the unanswered extra days.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { Ponto } from '@/ponto/tipos'
import { horarioDaJornada } from '../../conferir/periodosDeTrabalho'
import { acertarDiasSemResposta } from '../../extras/servidor/acertarExtra'
import { jornadaNaData, jornadasAnterioresValidas } from '../../jornada/jornadaPorData'
import { SEM_FIM } from '../../jornada/lotacoesVividas'
import type { Lotacao, Turno } from '../../tipos'
import { conferirMesesFechados } from '../../zerar/servidor/mesesFechados'
import { acertarAlarmes } from './acertarAlarmes'

const horarioNoDia = (lotacao: Lotacao, dia: Dia): string => horarioDaJornada(jornadaNaData(lotacao, dia))

/** O primeiro dia em que as horas são outras; vazio, desde sempre, e nulo se são as mesmas. */
function desdeQuando(antes: Lotacao, depois: Lotacao): Dia | null {
  // Hours can only change where an earlier schedule ends, so the end days from both versions cut
  // time into stretches, and comparing the last day of each one is enough. With ends on the 10th
  // and 20th, equal hours on the 10th but different ones on the 20th give the 11th.
  const fins = [antes, depois].flatMap(l => jornadasAnterioresValidas(l.jornadasAnteriores).map(({ ate }) => ate))
  const trechos = [...new Set([...fins, SEM_FIM])].sort()
  const primeiro = trechos.findIndex(fim => horarioNoDia(antes, fim) !== horarioNoDia(depois, fim))
  if (primeiro < 0) return null
  // An empty string sorts before any day, so used as the lower bound of the query it lets every
  // date in.
  return primeiro ? somarDias(trechos[primeiro - 1]!, 1) : ''
}

/** O turno já publicado fica com as horas novas da escala: pelas de antes, quem chega a horas seria dado por atrasado. */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  // Compared with null explicitly because the empty string, meaning all days, is falsy.
  quando: ({ antes, depois }) => !!antes && !!depois && desdeQuando(antes, depois) !== null,
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { funcionarioId } = depois!
    const hoje = diaNoFuso(em)
    const mudados = await banco.transacao(async t => {
      const [atual, ficha, turnos] = await Promise.all([
        t.ler<Lotacao>(`${raiz}/escalas/${id}`),
        t.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`),
        t.buscar<Turno>(`${raiz}/turnos`, {
          filtros: [
            ['funcionarioId', '==', funcionarioId],
            ['data', '>=', desdeQuando(antes!, depois!)!],
          ],
        }),
      ])
      // A shift qualifies only if it still shows exactly the old hours at the post the posting had
      // that day, so hours set differently by hand are kept. The target is `atual`, read in this
      // transaction, not `depois`: if the posting changed again meanwhile, the newer hours win.
      const daEscala = turnos.filter(
        ({ origem, postoId, data, horario = '' }) =>
          origem !== 'avulso' &&
          !!atual &&
          naData(atual, data).postoId === postoId &&
          horario === horarioNoDia(antes!, data) &&
          horario !== horarioNoDia(atual, data),
      )
      const [primeiro] = daEscala.map(({ data }) => data).sort()
      if (!primeiro) return []
      // O que a folha já pagou fica medido pelas horas por que se pagou.
      const fechadosDa = await conferirMesesFechados(t, raiz, { inicio: primeiro, fim: hoje }, [], true)
      const fechados = fechadosDa(ficha)
      // Today and later always pass; an earlier day passes only if its month, the first seven
      // characters of the date, is not closed.
      const abertos = daEscala.filter(({ data }) => data >= hoje || !fechados.includes(data.slice(0, 7)))
      for (const turno of abertos)
        t.atualizar(`${raiz}/turnos/${turno.id}`, { horario: horarioNoDia(atual!, turno.data) })
      return abertos.map(({ data }) => data)
    })

    // Future shifts have no attendance to reassess yet, so they drop out here.
    const passados = mudados.filter(data => data <= hoje).sort()
    if (!passados.length) return
    const periodo = { de: passados[0]!, ate: passados.at(-1)! }
    // Punches are read one day wider on each side, since a night shift's exit falls on the next
    // day: shifts from the 5th to the 7th read the 4th to the 8th.
    const limites = limitesDoPeriodo({ de: somarDias(periodo.de, -1), ate: somarDias(periodo.ate, 1) })
    await banco.transacao(async t => {
      const batidas = await t.buscar<Ponto>(`${raiz}/pontos`, {
        filtros: [
          ['funcionarioId', '==', funcionarioId],
          ['data', '>=', limites.de],
          ['data', '<=', limites.ate],
        ],
      })
      await acertarAlarmes(t, raiz, { quem: [funcionarioId], periodo, batidas, agora: +em })
    })
    // Pelas horas de antes, a batida de um freelancer podia não ser deste turno.
    await acertarDiasSemResposta(banco, ambiente, periodo, em, [funcionarioId])
  },
})
