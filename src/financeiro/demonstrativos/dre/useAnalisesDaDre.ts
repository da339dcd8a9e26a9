/*
 * Gathers the readings the DRE analyses need and calculates them together: result, month by month,
 * margins and contract comparison. Titles of the period and of events are read first; their union
 * feeds the estimates, and the estimated depreciation then joins the expenses. Nothing is
 * calculated until all the readings have finished without error, so analises is null until then
 * and callers must deal with that.
 */
import { useMemo } from 'react'
import { mesesEntre, type Periodo } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { contadosDuasVezes } from '@/eventos/livros/contadosDuasVezes'
import { useTitulosDosEventos } from '@/eventos/livros/useTitulosDosEventos'
import { contratosAteOEncerramento } from '@/faturamento/contratos/contratoSituacao'
import { promessasDasPlanilhas } from '@/vendas/planilhas/promessasDasPlanilhas'
import { margemClientes } from '../../margens/margemClientes'
import { margemPorContrato } from '../../margens/margemPorContrato'
import { margemPostos } from '../../margens/margemPostos'
import { confrontoPrevistoRealizado } from '../../margens/previstoRealizado'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { dresMesAMes, montarDre } from '../resumos/montarDre'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { useEstimativas } from './useEstimativas'

export function useAnalisesDaDre({ de, ate }: Periodo, cadastros: CadastrosDosRelatorios) {
  const { postos, contratos, categorias, empresaId } = cadastros
  const titulos = useTitulosDoPeriodo({ de, ate })
  const dosEventos = useTitulosDosEventos({ de, ate, caixa: true })
  // Memoized because this object is a dependency of the calculations below and an input of
  // useEstimativas; a new one on each render would make them run again.
  const comOsEventos = useMemo(
    () => ({
      faturas: titulos.faturas.concat(dosEventos.faturas),
      despesas: titulos.despesas.concat(dosEventos.despesas),
    }),
    [titulos, dosEventos],
  )
  // The rest of the return is the loading state, which goes into the joint reading below.
  const { estimativas, ...dasEstimativas } = useEstimativas({ de, ate }, comOsEventos, cadastros)
  const formacoes = useColecaoConferida('planilhas_custo')
  const encerramentos = useColecaoConferida('contratos_encerramentos')
  // One state for all the sources: a single one still loading or failed holds back the whole set,
  // instead of giving margins built on part of the data.
  const leitura = estadoDasLeituras(cadastros, titulos, dosEventos, dasEstimativas, formacoes, encerramentos)
  const pronto = !leitura.carregando && !leitura.erro

  const analises = useMemo(() => {
    if (!pronto || !estimativas) return null
    // Depreciation is added here for the margins and once more, separately, for the result.
    // comOsEventos does not contain it, so neither list counts it twice.
    const despesas = titulos.despesas.concat(estimativas.depreciacao)
    const pedido = { faturas: titulos.faturas, despesas, postos, contratos, categorias, empresaId, de, ate }
    // As margens são de clientes, postos e contratos: os eventos não são de nenhum.
    const doResultado = {
      ...pedido,
      faturas: comOsEventos.faturas,
      despesas: comOsEventos.despesas.concat(estimativas.depreciacao),
    }
    // Only the contract calculations receive contracts passed through contratosAteOEncerramento
    // and the promises taken from the price sheets. The client and post margins keep the contracts
    // as registered.
    const dosContratos = {
      ...pedido,
      contratos: contratosAteOEncerramento(contratos, encerramentos.data),
      planilhas: promessasDasPlanilhas(formacoes.data, postos, ate),
    }
    // The comparison looks at one month, the last of the period: from January to March it covers
    // March, while the other calculations cover all three.
    return {
      estimativas,
      dre: montarDre(doResultado),
      mesAMes: dresMesAMes(doResultado, mesesEntre(de, ate)),
      clientes: margemClientes(pedido),
      postos: margemPostos(pedido),
      contratos: margemPorContrato(dosContratos),
      confronto: confrontoPrevistoRealizado({ ...dosContratos, competencia: ate }),
    }
  }, [
    pronto,
    estimativas,
    titulos,
    comOsEventos,
    formacoes.data,
    encerramentos.data,
    postos,
    contratos,
    categorias,
    empresaId,
    de,
    ate,
  ])
  // An absent notice becomes an empty list, which flat removes, so the result holds only actual
  // notices. It does not wait for pronto and may change while other readings are still under way.
  const avisosDosEventos = useMemo(
    () => [dosEventos.aviso ?? [], contadosDuasVezes(comOsEventos, empresaId)].flat(),
    [dosEventos.aviso, comOsEventos, empresaId],
  )
  return { analises, titulos, avisosDosEventos, leitura }
}

/**
 * Derived from the hook itself, without the null, so a component that takes this type must be
 * rendered only after analises exists, and a field added above reaches it unaided.
 */
export type AnalisesCalculadas = NonNullable<ReturnType<typeof useAnalisesDaDre>['analises']>
