import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Mes, mesesEntre, type Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useServicosFiscais } from '@/faturamento/fiscal/useServicosFiscais'
import { CATEGORIAS_DA_PONTE } from '../../custoDaFolha/categorias'
import { mesesSemFolha } from '../../custoDaFolha/mesesSemFolha'
import type { Despesa } from '../../despesa'
import { estadoDasLeituras } from '../../periodo/leituras'
import { useTitulosDoPeriodo } from '../../periodo/useTitulosDoPeriodo'
import { depreciacaoPorMes, despesasDaDepreciacao } from '../../projecao/depreciacao'
import { janelaDosTributos } from '../../projecao/tributos/guiasDasEmpresas'
import { issPeloMunicipioDoPosto } from '../../projecao/tributos/guiasDoIss'
import { tributosEstimados } from '../../projecao/tributos/tributosEstimados'
import { useVeOGrupoInteiro } from '../../useVeOGrupoInteiro'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'

const PRIMEIROS_SALARIOS = 20

const avisoSemFolha = (meses: Mes[]) =>
  meses.length
    ? `Sem folha lançada em ${meses.map(mesBr).join(', ')}. O resultado sai maior do que é: feche a folha para o custo dela entrar.`
    : ''

/** O que a DRE soma ao que está lançado. `despesas` tem de cobrir os meses; sem eles, nada se lê. */
export function useEstimativas(meses: Periodo | null, despesas: readonly Despesa[], cadastros: CadastrosDosRelatorios) {
  const { de, ate } = meses ?? {}
  const { empresaId, empresas, contratos, postos } = cadastros
  const clientes = cadastros.listas.cliente
  const baseLegal = useFonteDaBase()
  const { config, carregando: lendoOIss, ilegivel } = useServicosFiscais()
  const doAno = useTitulosDoPeriodo(meses && { ...janelaDosTributos(meses.de, meses.ate), soFaturas: true })
  const grupoInteiro = useVeOGrupoInteiro()
  const ativos = useColecaoConferida(meses && grupoInteiro ? 'ativos' : semColecao)
  // Só falta folha a quem já lançou alguma, e a primeira pode ser de muito antes do período.
  const primeirasFolhas = useColecaoConferida(
    meses ? 'despesas' : semColecao,
    onde('categoriaId', '==', CATEGORIAS_DA_PONTE.salario),
    ...(empresaId ? [onde('empresaId', '==', empresaId)] : []),
    ordenarPor('dataCompetencia'),
    limitar(PRIMEIROS_SALARIOS),
  )
  const fiscal = { carregando: lendoOIss, erro: ilegivel ? 'A configuração fiscal não pôde ser lida.' : null }

  const estimativas = useMemo(() => {
    if (!de || !ate) return null
    const pedido = { despesas, empresaId, meses: mesesEntre(de, ate) }
    const depreciacao = depreciacaoPorMes({
      ...pedido,
      ativos: ativos.data,
      empresaId: grupoInteiro ? null : empresaId,
    })
    const issPorMunicipio = issPeloMunicipioDoPosto({ postos, contratos, clientes, config })
    const tributos = tributosEstimados(
      { faturas: doAno.faturas, despesas, empresas, contratos, de, ate, empresaId, issPorMunicipio },
      baseLegal,
    )
    return {
      tributos,
      depreciacao: despesasDaDepreciacao(depreciacao),
      avisos: [...tributos.avisos, ...depreciacao.avisos],
      semFolha: avisoSemFolha(
        mesesSemFolha({ ...pedido, despesas: despesas.concat(primeirasFolhas.data), hoje: hoje() }),
      ),
    }
  }, [
    de,
    ate,
    despesas,
    empresaId,
    grupoInteiro,
    empresas,
    contratos,
    postos,
    clientes,
    config,
    baseLegal,
    doAno.faturas,
    ativos.data,
    primeirasFolhas.data,
  ])

  return { estimativas, ...estadoDasLeituras(doAno, ativos, primeirasFolhas, ...(meses ? [fiscal] : [])) }
}
