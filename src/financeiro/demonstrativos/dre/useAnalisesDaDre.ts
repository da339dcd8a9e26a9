import { useMemo } from 'react'
import { mesesEntre, type Periodo } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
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
  const { estimativas, ...dasEstimativas } = useEstimativas({ de, ate }, titulos, cadastros)
  const formacoes = useColecaoConferida('planilhas_custo')
  const encerramentos = useColecaoConferida('contratos_encerramentos')
  const leitura = estadoDasLeituras(cadastros, titulos, dasEstimativas, formacoes, encerramentos)
  const pronto = !leitura.carregando && !leitura.erro

  const analises = useMemo(() => {
    if (!pronto || !estimativas) return null
    const despesas = titulos.despesas.concat(estimativas.depreciacao)
    const pedido = { faturas: titulos.faturas, despesas, postos, contratos, categorias, empresaId, de, ate }
    const dosContratos = {
      ...pedido,
      contratos: contratosAteOEncerramento(contratos, encerramentos.data),
      planilhas: promessasDasPlanilhas(formacoes.data, postos),
    }
    return {
      estimativas,
      dre: montarDre(pedido),
      mesAMes: dresMesAMes(pedido, mesesEntre(de, ate)),
      clientes: margemClientes(pedido),
      postos: margemPostos(pedido),
      contratos: margemPorContrato(dosContratos),
      confronto: confrontoPrevistoRealizado({ ...dosContratos, competencia: ate }),
    }
  }, [
    pronto,
    estimativas,
    titulos,
    formacoes.data,
    encerramentos.data,
    postos,
    contratos,
    categorias,
    empresaId,
    de,
    ate,
  ])
  return { analises, titulos, leitura }
}

export type AnalisesCalculadas = NonNullable<ReturnType<typeof useAnalisesDaDre>['analises']>
