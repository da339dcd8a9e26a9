/*
 * Brings back the absences without leave that a justified absence had cancelled, once that one is
 * deleted or refused. For each day in abonouFaltas, the transaction either hands the day over to
 * another absence that still covers it or writes a 'falta' adjustment.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Dia } from '@/data/calendario/dias'
import { idDoAjuste } from '@/escalas/batidas/tiposDeBatida'
import { ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { Ocorrencia } from '../../tipos'

/** Da que já se tinha recusado, a falta voltou então, e alguém pode tê-la tirado depois. */
const deixaDeValer = (antes: Ocorrencia, depois: Ocorrencia | null): boolean =>
  antes.aprovacao !== 'recusada' && (!depois || depois.aprovacao === 'recusada')

/** Excluída ou recusada a ausência, a falta que saiu com ela volta: quem não bate o ponto aqui passaria por presente. */
export default gatilho<Ocorrencia>({
  colecao: 'ocorrencias',
  quando: ({ antes, depois }) => !!antes?.abonouFaltas?.length && deixaDeValer(antes, depois),
  executar: ({ ambiente, id, antes, autor, em }, { banco }) =>
    banco.transacao(async t => {
      const { funcionarioId, abonouFaltas = [] } = antes!
      const raiz = `orgs/${ambiente}`
      const dela = await t.buscar<Ocorrencia>(`${raiz}/ocorrencias`, {
        filtros: [['funcionarioId', '==', funcionarioId]],
      })
      // The record itself is left out because, when refused rather than deleted, it is still in
      // the collection; a 'Falta' cannot excuse a day.
      const abonam = ausenciasPorDia(dela.filter(outra => outra.id !== id && outra.status !== 'Falta'))
      const passam = new Map<Ocorrencia, Dia[]>()
      for (const data of abonouFaltas) {
        const [outra] = abonam.get(data) ?? []
        // Several days may pass to the same absence, so the list grows from the map: one holding
        // day 1 that receives days 2 and 3 ends with 1, 2, 3. Starting from the stored list each
        // time would lose day 2.
        if (outra) passam.set(outra, [...(passam.get(outra) ?? outra.abonouFaltas ?? []), data])
        const ajuste = `${raiz}/frequencia_ajustes/${idDoAjuste(funcionarioId, data)}` as const
        // An adjustment already there for the day is kept, which also makes a repeated run
        // harmless.
        if (outra || (await t.ler(ajuste))) continue
        t.gravar(ajuste, {
          funcionarioId,
          data,
          status: 'falta',
          motivo: 'A ausência que abonava este dia deixou de valer.',
          anterior: 'automatico',
          porNome: autor?.nome ?? 'Sistema',
          em: em.toISOString(),
          autoriaConferida: true,
        } satisfies Omit<AjusteDeFrequencia, 'id'>)
      }
      // Written once per absence, after the loop has gathered all its days.
      for (const [outra, dias] of passam) t.atualizar(`${raiz}/ocorrencias/${outra.id}`, { abonouFaltas: dias })
    }),
})
