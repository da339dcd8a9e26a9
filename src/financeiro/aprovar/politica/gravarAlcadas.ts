/*
 * Stores the edited limits without undoing what a colleague stored since the draft was opened. The
 * opened draft is the base against which both sides are compared.
 */
import type { ParametrosDaTela } from '@/cadastro/parametros'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import type { AlcadasDePagamento, MudancaDasAlcadas } from '../alcadas'
import { alcadasAGravar, alcadasEmOrdem, type RascunhoDasAlcadas, rascunhoDasAlcadas } from './rascunhoDasAlcadas'

interface AlcadasEmEdicao {
  form: RascunhoDasAlcadas
  /** O rascunho como foi aberto. */
  salvo: RascunhoDasAlcadas
  guardadas: AlcadasDePagamento | undefined
}

/** Devolve as alçadas como ficaram: as desta pessoa, com o que um colega mudou enquanto isso. */
export async function gravarAlcadas(
  salvar: ParametrosDaTela['salvar'],
  { form, salvo, guardadas }: AlcadasEmEdicao,
  autoria: Omit<MudancaDasAlcadas, 'resumo'>,
): Promise<AlcadasDePagamento> {
  const juntas = juntarEdicoes(salvo, form, rascunhoDasAlcadas(guardadas))
  const novas = alcadasAGravar(guardadas, juntas, autoria)
  const comHistorico = (rascunho: RascunhoDasAlcadas, { historico = [] }: AlcadasDePagamento = {}) => ({
    compras: { ...alcadasEmOrdem(rascunho), historico },
  })
  // All three values pass through `comHistorico`, so they share one shape: defaults filled, bands
  // sorted, history a list. Differences of form alone then don't count as edits.
  await salvar(comHistorico(form, novas), comHistorico(salvo, guardadas), ({ compras }) =>
    comHistorico(rascunhoDasAlcadas(compras), compras),
  )
  return novas
}
