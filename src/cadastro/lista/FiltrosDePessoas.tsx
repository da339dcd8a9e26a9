/*
 * Renders the search box and the four selects that narrow the people list. The state belongs to
 * the caller: each control sends a partial change through mudar and sees the result when estado
 * comes back as props. The choices for cargo, posto and setor are drawn from the people received,
 * while those for quadro are fixed.
 */
import { useMemo } from 'react'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import type { EstadoDaLista, MudarLista } from './estadoDaLista'
import { type FiltroDaLista, SEM_FILTRO } from './filtrarPessoas'
import type { PessoaDaLista } from './pessoasDaLista'

const QUADROS = { saidas: 'Saídas a concluir', desligados: 'Desligados', todos: 'Todos' }

interface PropsDosFiltros {
  estado: EstadoDaLista
  mudar: MudarLista
  pessoas: readonly PessoaDaLista[]
  /** Nulo enquanto a lista não chegou. */
  mostrando: number | null
  /** O que a busca procura, para quem lê as fichas e para quem só lê o quadro. */
  procuraPor: string
  /** Recebe o que está escrito agora, mesmo que a lista ainda não tenha se refeito. */
  aoBuscar: (texto: string) => void
}

export function FiltrosDePessoas({ estado, mudar, pessoas, mostrando, procuraPor, aoBuscar }: PropsDosFiltros) {
  const { busca, filtro } = estado
  // Depends on pessoas alone, so a change of search or filter does not go through everyone again
  // as long as the array stays the same.
  const opcoes = useMemo(
    () => ({
      cargos: opcoesDosValores(pessoas, ({ ficha }) => ficha.cargo),
      setores: opcoesDosValores(pessoas, ({ ficha }) => ficha.setor),
      postos: opcoesDistintas(
        pessoas,
        ({ postoId }) => postoId,
        (_, { posto }) => posto,
      ),
    }),
    [pessoas],
  )
  const filtros = useMemo(() => {
    // Merges into the filter handed to the updater, not the one captured at render, so quick
    // changes in a row do not undo each other. With cargo 'ASG' set, choosing a setor keeps the
    // cargo.
    const mudarFiltro = (mudanca: Partial<FiltroDaLista>) =>
      mudar(({ filtro: atual }) => ({ filtro: { ...atual, ...mudanca } }))
    return [
      {
        rotulo: 'Cargo',
        valor: filtro.cargo,
        aoMudar: (cargo: string) => mudarFiltro({ cargo }),
        opcoes: opcoes.cargos,
      },
      {
        rotulo: 'Posto',
        valor: filtro.postoId,
        aoMudar: (postoId: string) => mudarFiltro({ postoId }),
        opcoes: opcoes.postos,
      },
      {
        rotulo: 'Setor',
        valor: filtro.setor,
        aoMudar: (setor: string) => mudarFiltro({ setor }),
        opcoes: opcoes.setores,
      },
      {
        rotulo: 'Mostrar',
        valor: filtro.quadro,
        // Changing the quadro also drops the chosen chip, which the other three selects leave
        // alone. The compiler does not check this cast, so the keys of QUADROS must stay valid
        // quadro values.
        aoMudar: (quadro: string) => mudarFiltro({ quadro: quadro as FiltroDaLista['quadro'], chip: '' }),
        opcoes: QUADROS,
        todos: 'Na equipe',
        ordenar: false,
      },
    ]
  }, [filtro, opcoes, mudar])
  return (
    <FiltrosDaLista
      busca={
        <form
          className="flex flex-1"
          onSubmit={evento => {
            // Without this, Enter would submit the form and reload the page.
            evento.preventDefault()
            // The field must be named busca: FormData.get returns null for an unknown name, and
            // String would turn that into the text 'null'.
            aoBuscar(String(new FormData(evento.currentTarget).get('busca')))
          }}
        >
          <CaixaDeBusca valor={busca} aoMudar={texto => mudar({ busca: texto })} placeholder={procuraPor} />
        </form>
      }
      filtros={filtros}
      mostrando={mostrando ?? undefined}
      total={pessoas.length}
      nomeDoItem={['colaborador', 'colaboradores']}
      extraAtivo={busca !== '' || filtro.chip !== ''}
      aoLimpar={() => mudar({ busca: '', filtro: SEM_FILTRO })}
    />
  )
}
