/*
 * Draws the filter controls of the list of what is to be billed: the clickable indicators, the
 * search, the selects and the chips of what is in use. The state lives in the lista passed in;
 * choices go back through mudar, except the order, which has its own setter. An empty string means
 * "no filter" in all these fields, and that is how a chip is removed.
 */
import { mesBr } from '@/data/calendario/textos'
import { chavesDe } from '@/data/empresa/chavesDe'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista, ListaDoFiltro } from '@/data/ui/listas/filtros'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { idadesDoAFaturar, ROTULOS_DA_ORIGEM, ROTULOS_DO_PRAZO } from '../../emitir/leituraDoAFaturar'
import { Chips } from '../Chips'
import { janelasDoAFaturar, ROTULOS_DA_JANELA, TOM_DA_JANELA } from '../janelasDoAFaturar'
import type { Central } from '../useCentral'
import { chaveDoGrupo } from './filtrosDoAFaturar'
import { type ListaAFaturar, ORDENS } from './useListaAFaturar'

export function FiltrosDaAba({ central: { hoje, competencia }, lista }: { central: Central; lista: ListaAFaturar }) {
  const { filtros, mudar, todas } = lista
  // Counted over todas and not over the visible rows, so the figures on the cards don't shrink as
  // filters are chosen.
  const janelas = janelasDoAFaturar(todas, hoje)
  // Builds the props common to the selects that map straight to one field of filtros. ordenar is
  // false so that the options keep the order given here, as with the age bands.
  const filtro = (campo: 'origem' | 'situacao' | 'idade' | 'aviso', rotulo: string, opcoes: Opcoes) => ({
    rotulo,
    opcoes,
    todos: 'Qualquer',
    ordenar: false,
    valor: filtros[campo],
    aoMudar: (id: string) => mudar(campo, id),
  })
  // Empty bands are left out, except the chosen one. If its last item is billed, the select still
  // has an option for the current value, shown with "(0)", instead of a filter in force that can't
  // be seen.
  const idades = idadesDoAFaturar(todas, hoje).faixas.filter(({ id, quantidade }) => quantidade || id === filtros.idade)
  return (
    <>
      <Indicadores
        itens={chavesDe(ROTULOS_DA_JANELA).map(id => ({
          id,
          rotulo: ROTULOS_DA_JANELA[id],
          valor: pluralizar(janelas[id].quantidade, 'item', 'itens'),
          apoio: formatarCentavos(janelas[id].centavos),
          tom: janelas[id].quantidade ? TOM_DA_JANELA[id] : 'neutro',
          ativo: filtros.janela === id,
          // Works as a toggle: clicking the active card clears the window, and clicking another
          // replaces it.
          aoClicar: () => mudar('janela', filtros.janela === id ? '' : id),
        }))}
      />
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={filtros.busca} aoMudar={texto => mudar('busca', texto)} placeholder="Buscar…" />}
        filtros={[
          filtro('origem', 'Origem', ROTULOS_DA_ORIGEM),
          filtro('situacao', 'Situação', ROTULOS_DO_PRAZO),
          filtro(
            'idade',
            'Parado há',
            idades.map(({ id, rotulo, quantidade }) => ({ id, nome: `${rotulo} (${quantidade})` })),
          ),
        ]}
      >
        {lista.avisos.length > 0 && (
          <ListaDoFiltro
            {...filtro(
              'aviso',
              'Aviso',
              lista.avisos.map(grupo => ({
                id: chaveDoGrupo(grupo),
                nome: `${grupo.titulo} (${grupo.chaves.length})`,
              })),
            )}
          />
        )}
        <ListaDoFiltro
          rotulo="Meses"
          todos="Todos"
          valor={filtros.soACompetencia ? '1' : ''}
          opcoes={{ '1': mesBr(competencia) }}
          aoMudar={id => mudar('soACompetencia', id)}
        />
        <ListaDoFiltro
          rotulo="Ordem"
          todos="Competência"
          ordenar={false}
          valor={lista.ordem}
          opcoes={chavesDe(ORDENS).map(id => ({ id, nome: ORDENS[id].nome }))}
          aoMudar={lista.setOrdem}
        />
      </FiltrosDaLista>
      <Chips chips={lista.chips} aoTirar={chave => mudar(chave, '')} />
    </>
  )
}
