/*
 * Lists the stored visiting routes in a table with filters, and offers copying, editing and
 * deleting according to the actor's permissions. Documents are converted to routes first; then the
 * supervisor and period filters narrow them, and the text search runs on what is left. Editing and
 * copying are handed to the parent, while deletion is confirmed and carried out here. The filter
 * options and the total come from the full list, and the table and the shown count from the
 * narrowed one.
 */
import { Copy, Pencil, Trash2 } from 'lucide-react'
import { DIAS_DA_SEMANA_CURTOS, diaBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { lerRotaDeVisita } from '../../visitar/leitura'
import type { RotaDeVisita } from '../../visitar/tipos'

const quando = ({ diasSemana, data }: RotaDeVisita): string => {
  if (!diasSemana.length) return diaBr(data)
  return diasSemana.length === 7 ? 'Todo dia' : diasSemana.map(dia => DIAS_DA_SEMANA_CURTOS[dia]).join(', ')
}

interface Props {
  aoEditar: (rota: RotaDeVisita) => void
  /**
   * Receives the source route whole, with its id; turning it into a new one is left to the parent.
   */
  aoCopiar: (rota: RotaDeVisita) => void
}

export function ListaDeRotas({ aoEditar, aoCopiar }: Props) {
  const { ator } = useAuth()
  const { data, carregando, erro: falha } = useCollection('rotas_visitas')
  // Starts on 'proximas', so routes whose single day has gone by are hidden until the user changes
  // the period.
  const [filtros, mudar] = useFiltrosDaTela({ busca: '', supervisor: '', dias: 'proximas' })
  const { gravar, gravando } = useGravacao()
  const dia = useHoje()
  const todas = data.map(rota => lerRotaDeVisita(rota))
  // A route that repeats weekly does not pass, however old its starting date, because it still
  // happens. A single-day route passes on the day after: the comparison is strict, so today's
  // route is still among the coming ones.
  const passou = ({ diasSemana, data: quandoFoi }: RotaDeVisita) => !diasSemana.length && quandoFoi < dia
  // A route has to meet both selected values and also the search. The search looks at the route's
  // name, the supervisor and the names of the stops, so typing a post finds the routes that go
  // through it.
  const achadas = filtrarPorValores(todas, [
    { valor: filtros.supervisor, de: ({ supervisorId }) => supervisorId },
    { valor: filtros.dias, de: rota => (passou(rota) ? 'passadas' : 'proximas') },
  ]).filter(({ nome, supervisorNome, paradas }) =>
    textoCasa(filtros.busca, nome, supervisorNome, ...paradas.map(({ postoNome }) => postoNome)),
  )

  // Deletes the route's own document and nothing else here, which is why the confirmation can say
  // that past visits remain.
  async function excluir({ id, nome }: RotaDeVisita) {
    const sim = await pedirConfirmacao({
      titulo: `Excluir ${nome ? `"${nome}"` : 'esta rota'}?`,
      mensagem: 'As visitas já feitas continuam guardadas.',
      tom: 'perigo',
      confirmar: 'Excluir',
    })
    // Leaves before `gravar`, so giving up shows no saving state and no message.
    if (!sim) return
    await gravar(async () => {
      await deleteItem('rotas_visitas', id)
      return 'Rota excluída.'
    }, 'excluir a rota')
  }

  // In these columns `accessor` gives the plain value of the cell and `render` what is drawn, and
  // the two may differ. The actions column has no accessor and is not sortable.
  const colunas: Coluna<RotaDeVisita>[] = [
    {
      key: 'nome',
      header: 'Rota',
      sortable: true,
      accessor: ({ nome }) => nome,
      cede: { peso: 3, minimoPx: 240 },
      // The stops appear under the name in visiting order, as 'A → B → C', and an unnamed route
      // gets a general label.
      render: ({ nome, paradas }) => (
        <ComApoio apoio={[paradas.map(({ postoNome }) => postoNome).join(' → ')]}>{nome || 'Rota de visitas'}</ComApoio>
      ),
    },
    {
      key: 'supervisor',
      header: 'Supervisor',
      sortable: true,
      accessor: ({ supervisorNome }) => supervisorNome,
      render: ({ supervisorNome }) => supervisorNome,
    },
    {
      key: 'quando',
      header: 'Quando',
      sortable: true,
      // The raw starting date, while the cell shows weekdays or a formatted day. A weekly route is
      // therefore placed by when it began, not by its weekday names.
      accessor: ({ data: quandoComeca }) => quandoComeca,
      render: rota => <ComApoio apoio={[rota.horaInicio && `às ${rota.horaInicio}`]}>{quando(rota)}</ComApoio>,
    },
    {
      key: 'postos',
      header: 'Postos',
      align: 'right',
      sortable: true,
      // A number and not text, so that 10 stops can be ordered after 2.
      accessor: ({ paradas }) => paradas.length,
      render: ({ paradas }) => paradas.length,
    },
    {
      key: 'acoes',
      header: 'Ações',
      align: 'right',
      // Each button has a permission of its own, and copying asks for 'inserir' because it leads
      // to a new route. Without an actor the cell stays empty. Deletion is disabled in all rows
      // while one is running.
      render: rota => (
        <span className="flex items-center justify-end gap-1">
          {ator && atorPode(ator, 'inserir') && (
            <BotaoIcone title="Copiar" aria-label={`Copiar ${rota.nome}`} onClick={() => aoCopiar(rota)}>
              <Copy aria-hidden size={16} />
            </BotaoIcone>
          )}
          {ator && atorPode(ator, 'editar') && (
            <BotaoIcone title="Editar" aria-label={`Editar ${rota.nome}`} onClick={() => aoEditar(rota)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          )}
          {ator && atorPode(ator, 'excluir') && (
            <BotaoIcone
              title="Excluir"
              aria-label={`Excluir ${rota.nome}`}
              disabled={gravando}
              onClick={() => excluir(rota)}
            >
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
        </span>
      ),
    },
  ]

  // The filters stay hidden once reading ends with no routes, as there is nothing to narrow. Below
  // them a failure comes before loading, and loading before the table, so an empty table means
  // that the reading succeeded. Its message then tells a filter without matches from a list that
  // has no routes at all.
  return (
    <>
      {(carregando || todas.length > 0) && (
        <FiltrosDaLista
          busca={
            <CaixaDeBusca
              valor={filtros.busca}
              aoMudar={busca => mudar({ busca })}
              placeholder="Buscar rota, supervisor ou posto…"
            />
          }
          filtros={[
            {
              rotulo: 'Supervisor',
              valor: filtros.supervisor,
              // The options are drawn from all the routes and not from those found; otherwise
              // choosing one supervisor would remove the others from the menu.
              aoMudar: supervisor => mudar({ supervisor }),
              opcoes: opcoesDistintas(
                todas,
                ({ supervisorId }) => supervisorId,
                (_, { supervisorNome }) => supervisorNome,
              ),
            },
            {
              rotulo: 'Dia',
              valor: filtros.dias,
              // The keys of these options must equal the words that the period filter computes for
              // a route, 'proximas' and 'passadas'; a different key would match no route.
              aoMudar: dias => mudar({ dias }),
              opcoes: { proximas: 'De hoje em diante', passadas: 'Já passaram' },
            },
          ]}
          mostrando={achadas.length}
          total={todas.length}
          nomeDoItem={['rota', 'rotas']}
          aoLimpar={() => mudar({ busca: '', supervisor: '', dias: '' })}
        />
      )}
      {falha ? (
        <ErroComTentar mensagem={mensagemDeErro(falha, 'ler as rotas')} />
      ) : carregando ? (
        <Esqueleto linhas={5} altura="h-14" />
      ) : (
        <DataTable
          columns={colunas}
          data={achadas}
          getRowId={({ id }) => id}
          emptyMessage={
            todas.length ? 'Nenhuma rota com estes filtros.' : 'Nenhuma rota ainda: comece por "Nova rota".'
          }
          noEndereco="rotas"
        />
      )}
    </>
  )
}
