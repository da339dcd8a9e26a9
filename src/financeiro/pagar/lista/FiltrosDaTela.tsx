/*
 * Builds the filter bar of the expenses list: dropdowns, search box and the extra date fields. It
 * keeps no state; values come from `filtros` and each control sends `mudar` a patch with the
 * fields it changes. Some patches also touch other fields, because a report period or a situation
 * left over would contradict the new choice. When nothing was read, the dropdowns and the search
 * are withheld and the date fields stay.
 */
import { useMemo } from 'react'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { type Filtro, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { PENDENCIAS, type PendenciaDaDespesa } from '../../checkup/pendenciasDaDespesa'
import { SEM_CATEGORIA } from '../../plano/planoDeContas'
import { ESTRUTURA_GERAL } from '../destinos'
import type { CadastrosDasDespesas } from '../useCadastrosDasDespesas'
import { type FiltrosDasDespesas, SEM_FILTROS, SITUACOES, type Situacao } from './filtros'
import type { ListaDeDespesas } from './useListaDeDespesas'

interface Props {
  filtros: FiltrosDasDespesas
  mudar: (novos: Partial<FiltrosDasDespesas>) => void
  lista: ListaDeDespesas
  cadastros: CadastrosDasDespesas
}

/**
 * 'todas' is the label of the empty choice, so it is taken out of the options to avoid listing it
 * twice.
 */
const { todas, ...outras } = SITUACOES

export function FiltrosDaTela({ filtros, mudar, lista, cadastros }: Props) {
  const { despesas, semNada } = lista
  const { situacao, pendencia, busca, fornecedor, categoriaId, destino, competencia, de, ate } = filtros
  // Rebuilt when one of the listed values changes; `mudar` is among them, so a caller that passes
  // a new function on each render defeats the memo.
  const listas = useMemo((): Filtro[] => {
    const { postos, setores } = cadastros.opcoesDeDestino
    return [
      {
        rotulo: 'Situação',
        todos: todas,
        opcoes: outras,
        ordenar: false,
        valor: situacao === 'todas' ? '' : situacao,
        // The dropdown speaks of "no choice" as '', while the filters call it 'todas'; the two are
        // converted here and in `valor`.
        aoMudar: id => mudar({ situacao: (id || 'todas') as Situacao }),
      },
      {
        rotulo: 'Fornecedor',
        valor: fornecedor,
        // The options below also take in the selected supplier itself, so it stays selectable when
        // no loaded expense carries it.
        aoMudar: id => mudar({ fornecedor: id }),
        opcoes: opcoesDosValores([...despesas, { fornecedorNome: fornecedor }], uma => uma.fornecedorNome?.trim()),
      },
      {
        rotulo: 'Categoria',
        todos: 'Todas',
        valor: categoriaId,
        aoMudar: id => mudar({ categoriaId: id }),
        opcoes: [SEM_CATEGORIA, ...cadastros.categorias.filter(({ grupo }) => grupo !== 'receita-operacional')],
      },
      {
        rotulo: 'Centro de custo',
        ordenar: false,
        valor: destino,
        aoMudar: id => mudar({ destino: id }),
        opcoes: [{ id: ESTRUTURA_GERAL, nome: 'Estrutura geral' }, ...setores, ...postos],
      },
      {
        rotulo: 'Pendência',
        todos: 'Com ou sem',
        opcoes: PENDENCIAS,
        ordenar: false,
        valor: pendencia,
        // Choosing a pending issue widens the situation to 'todas', since such accounts may be
        // paid or open. Clearing it gives '' as id, whose spread adds nothing, so the situation
        // stays as it was.
        aoMudar: id =>
          mudar({ pendencia: id as PendenciaDaDespesa, doRelatorio: null, ...(id && { situacao: 'todas' }) }),
      },
    ]
  }, [situacao, pendencia, fornecedor, categoriaId, destino, despesas, cadastros, mudar])

  // The date fields clear `doRelatorio` because `periodoALer` returns that period before looking
  // at any date. Clearing the filters ends in 'todas', not in the 'aberto' of `SEM_FILTROS`, and
  // the patch carries no `empresaId`.
  return (
    <FiltrosDaLista
      // Sem nada lido, só as datas trazem mais: as pagas de outros meses.
      filtros={semNada ? [] : listas}
      busca={
        !semNada && (
          <CaixaDeBusca valor={busca} aoMudar={busca => mudar({ busca })} placeholder="Descrição, fornecedor ou nº" />
        )
      }
      maisEmUso={!!(competencia || de || ate)}
      aoLimpar={() => mudar({ ...SEM_FILTROS, situacao: 'todas' })}
      mais={
        <>
          <CampoDeFiltro nome="Vence de">
            <CampoData value={de} aoCompletar={de => mudar({ de, doRelatorio: null })} />
          </CampoDeFiltro>
          <CampoDeFiltro nome="Vence até">
            <CampoData value={ate} aoCompletar={ate => mudar({ ate, doRelatorio: null })} />
          </CampoDeFiltro>
          <CampoDeFiltro nome="Mês de competência">
            <CampoMes
              vazio="Todos"
              valor={competencia}
              aoMudar={competencia => mudar({ competencia, doRelatorio: null })}
            />
          </CampoDeFiltro>
        </>
      }
    />
  )
}
