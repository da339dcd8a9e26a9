/*
 * Works out what a vacation receipt would count, and tells whether any of it is hidden from the
 * person preparing it. It compares the posts found with all allocations against those found with
 * the visible ones, then looks for bonuses and extra hours among the hidden entries. It stops at
 * the first difference.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, mesesEntre } from '@/data/calendario/dias'
import { postosNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao } from '@/escalas/tipos'
import { gratificacaoNoMes, horasLancadasNoMes } from '@/folha/lancamentos/lancamentosDoMes'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { type DatasDoRecibo, periodoDaMedia } from '../mediaDasFerias'

/** Se o recibo destas férias conta um posto da pessoa, ou um lançamento da folha, que quem o faz não vê: sem eles, sairia menor. */
export async function contaForaDoAlcance(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  id: string,
  ferias: DatasDoRecibo,
): Promise<boolean> {
  const daPessoa = <T>(colecao: ColecaoConhecida) =>
    banco.buscar<T>(caminhoDaColecao(ator.orgId, colecao), { filtros: [['funcionarioId', '==', id]] })
  const [ficha, lotacoes, lancamentos] = await Promise.all([
    banco.ler<Funcionario>(`${caminhoDaColecao(ator.orgId, 'funcionarios')}/${id}`),
    daPessoa<Lotacao>('escalas'),
    daPessoa<LancamentoDaPrevia>('lancamentos_previa'),
  ])
  if (!ficha) return false
  // Made per collection, it yields a filter that parts the id from the data, the form
  // `estaAoAlcance` takes.
  const aVista =
    (colecao: ColecaoConhecida) =>
    <T extends { id: string }>({ id, ...dados }: T) =>
      estaAoAlcance(colecao, ator, { id, dados })
  const { inicio } = ferias
  const media = periodoDaMedia(ferias)
  // The start day counts as a one-day period; the averaging period joins it when there is one.
  const periodos = [{ de: inicio, ate: inicio }, ...(media ? [media] : [])]
  // Compared as text: a hidden allocation outside these periods changes nothing and raises no
  // alarm.
  const postosDela = (todas: readonly Lotacao[]) =>
    JSON.stringify(periodos.map(periodo => postosNoPeriodo(todas, { ...ficha, id }, periodo, () => '')))
  if (postosDela(lotacoes) !== postosDela(lotacoes.filter(aVista('escalas')))) return true

  const escondidos = lancamentos.filter(lancado => !aVista('lancamentos_previa')(lancado))
  // The company is looked up month by month, since a transferred person's older entries belong to
  // the former one.
  const empresaNo = (mes: Mes) => noContratoDoMes(ficha, mes).empresaId
  const mesDoInicio = inicio.slice(0, 7)
  if (gratificacaoNoMes(escondidos, mesDoInicio, empresaNo(mesDoInicio))) return true
  const mesesDaMedia = media ? mesesEntre(media.de.slice(0, 7), media.ate.slice(0, 7)) : []
  // One month with a positive quantity of hidden extra or night hours is enough.
  return mesesDaMedia.some(mes => {
    const { extraComum, extraDomFer, noturno } = horasLancadasNoMes(escondidos, mes, empresaNo(mes))
    return extraComum + extraDomFer + noturno > 0
  })
}
