/*
 * When a posting comes into force, copies onto it the person's zeroed periods that it lacks. The
 * posting and the person's records are read in one transaction, which also adds a step to the
 * trail of each record copied, so both sides change together.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { normalizarPeriodo } from '../../jornada/escalaZerada'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import type { EscalaZerada, Lotacao, PassoDaEscalaZerada } from '../../tipos'
import { periodoDaLotacao } from '../../zerar/planoDeZerar'

/** O afastamento é da pessoa: numa lotação nova, ou reaberta, ela não volta a ser cobrada por esses dias. */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  // Fires on creation in force or on reopening; edits to a posting already in force do not pass.
  quando: ({ antes, depois }) => !!depois && lotacaoEmVigor(depois) && !(antes && lotacaoEmVigor(antes)),
  executar: ({ ambiente, id, autor, em }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const lotacao = await t.ler<Lotacao>(`${raiz}/escalas/${id}`)
      if (!lotacao?.funcionarioId) return
      const daPessoa = await t.buscar<EscalaZerada>(`${raiz}/escalas_zeradas`, {
        filtros: [['funcionarioId', '==', lotacao.funcionarioId]],
      })
      const atuais = lotacao.escalaZerada ?? []
      // Periods that `normalizarPeriodo` rejects are left out, and those already present are
      // recognised by id, so a repeated run adds neither duplicates nor trail steps.
      const faltam = daPessoa.filter(zerada => normalizarPeriodo(zerada) && !atuais.some(p => p.id === zerada.id))
      if (!faltam.length) return
      t.atualizar(`${raiz}/escalas/${id}`, { escalaZerada: [...atuais, ...faltam.map(periodoDaLotacao)] })
      const passo: PassoDaEscalaZerada = {
        acao: 'sincronizar',
        porNome: autor?.nome ?? 'Sistema',
        em: em.toISOString(),
      }
      for (const zerada of faltam)
        t.atualizar(`${raiz}/escalas_zeradas/${zerada.id}`, { trilha: [...(zerada.trilha ?? []), passo] })
    }),
})
