/*
 * Filters people by name, post and job, and draws the bar for it. The hook holds the values, the
 * options and the test passa; the page applies that test to its own lists and hands the whole
 * result to the component.
 */
import { type ReactNode, useMemo } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { lotacaoPrincipalDasPessoas } from '@/escalas/jornada/lotacao'

/**
 * Serves as both the starting state and what clearing returns to, so a new filter must be added
 * here too.
 */
const SEM_FILTROS = { busca: '', posto: '', cargo: '' }

/** Por nome, posto e cargo; a empresa é a do alto da tela. */
export function useFiltroDasPessoas(fichas: readonly Funcionario[]) {
  const escalas = useCollection('escalas').data
  const postos = useCollection('postos').data
  const clientes = useCollection('clientes').data
  const [{ busca, posto, cargo }, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  // Each person counts under one main assignment, which gives both the post options and the post
  // test.
  const lotacoes = useMemo(() => lotacaoPrincipalDasPessoas({ escalas, postos, clientes }), [escalas, postos, clientes])
  // Options come from the people received, before filtering; those without an assignment add no
  // post.
  const filtros = useMemo(() => {
    const lugares = fichas.flatMap(({ id }) => lotacoes.get(id) ?? [])
    const dosPostos = opcoesDistintas(
      lugares,
      l => l.postoId,
      (_, l) => l.postoNome,
    )
    return [
      { rotulo: 'Posto', valor: posto, aoMudar: (id: string) => filtrar({ posto: id }), opcoes: dosPostos },
      {
        rotulo: 'Cargo',
        valor: cargo,
        aoMudar: (id: string) => filtrar({ cargo: id }),
        opcoes: opcoesDosValores(fichas, ficha => ficha.cargo),
      },
    ]
  }, [fichas, lotacoes, posto, cargo, filtrar])
  // All three must match, and an empty post or job lets everyone through. With a post chosen, a
  // person without an assignment fails. Spaces around the recorded job are ignored: ' Vigia '
  // matches 'Vigia'.
  const passa = useMemo(
    () => (ficha: Funcionario) =>
      (!posto || lotacoes.get(ficha.id)?.postoId === posto) &&
      (!cargo || ficha.cargo?.trim() === cargo) &&
      textoCasa(busca, ficha.nome),
    [lotacoes, posto, cargo, busca],
  )
  const setBusca = (texto: string) => filtrar({ busca: texto })
  const limpar = () => filtrar(SEM_FILTROS)
  // A search made only of spaces doesn't count as a filter in use.
  return { lotacoes, filtros, busca, setBusca, passa, limpar, emUso: !!(busca.trim() || posto || cargo) }
}

interface Props {
  filtro: ReturnType<typeof useFiltroDasPessoas>
  mostrando?: number
  total?: number
  children?: ReactNode
}

export const FiltrosDasPessoas = ({ filtro, ...resto }: Props) => (
  <FiltrosDaLista
    filtros={filtro.filtros}
    busca={<CaixaDeBusca valor={filtro.busca} aoMudar={filtro.setBusca} placeholder="Buscar pelo nome…" />}
    nomeDoItem={['pessoa', 'pessoas']}
    extraAtivo={filtro.emUso}
    aoLimpar={filtro.limpar}
    {...resto}
  />
)
