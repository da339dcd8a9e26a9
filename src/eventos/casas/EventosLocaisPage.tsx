/*
 * Lists the houses where events take place and opens the window that creates or edits one. Houses
 * are sorted, filtered by the search and drawn with their contratante, contact, position and
 * number of nights. The aberta state controls the window, and changes to the collection come back
 * through the same reading that feeds the table. Deletion asks for confirmation and is offered
 * only when the house is known to have no nights.
 */
import { Pencil, Store, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { podeCriarOutro } from '@/sessao/permissoes/ator'
import { cuidaDaOperacao } from '../direitos'
import type { LocalDeEvento } from '../tipos'
import { JanelaDaCasa } from './JanelaDaCasa'
import { useNoitesPor } from './useNoites'

export function EventosLocaisPage() {
  const { ator } = useAuth()
  const { data: casas, ...leitura } = useCollection('eventos_locais')
  // Only the window uses this list; the table takes the contratante's name from the house itself,
  // so it does not wait for this reading.
  const { data: clientes } = useCollection('eventos_clientes')
  // Counts by house. An unknown count has no value, which is not the same as 0 in the column and
  // in the delete button.
  const noites = useNoitesPor('localId')
  const { gravar, gravando } = useGravacao()
  /** O id da casa aberta, ou "nova". */
  const [aberta, setAberta] = useState<string | null>(null)

  // Inactive houses go to the end whatever their name: an inactive "Arena" comes after an active
  // "Zênite". Sorting makes a new array, so the one from the collection is not altered.
  const emOrdem = useMemo(
    () =>
      casas.toSorted(
        (a, b) => Number(a.status === 'Inativo') - Number(b.status === 'Inativo') || compararTexto(a.nome, b.nome),
      ),
    [casas],
  )
  const lista = useListaFiltrada(emOrdem, {
    nomeDoItem: ['casa', 'casas'],
    busca: 'Buscar casa ou endereço…',
    nomeDe: ({ nome }) => nome,
    // The contratante's name is part of the searched text, so typing it finds all of that
    // contratante's houses; empty fields add nothing.
    extraDe: ({ endereco, clienteNome, contatoNome }) => [endereco, clienteNome, contatoNome].join(' '),
  })
  const pode = (acao: string) => cuidaDaOperacao(ator, acao)

  async function apagar({ id, nome }: LocalDeEvento) {
    const sim = await pedirConfirmacao({
      titulo: `Apagar ${nome}?`,
      tom: 'perigo',
      mensagem: 'A casa deixa de existir no sistema.',
      confirmar: 'Apagar a casa',
    })
    // Nothing is deleted without a yes. The text returned inside gravar is the success message,
    // and the second argument names the attempt.
    if (sim)
      await gravar(async () => {
        await deleteItem('eventos_locais', id)
        return 'Casa apagada.'
      }, 'apagar a casa')
  }

  const colunas: Coluna<LocalDeEvento>[] = [
    {
      key: 'casa',
      header: 'Casa',
      sortable: true,
      accessor: ({ nome }) => nome,
      // The badge repeats in words what the row's style shows, so the inactive state does not
      // depend on appearance alone.
      render: ({ nome, status, endereco }) => (
        <ComApoio apoio={[endereco || 'sem endereço']}>
          <span className="font-medium">{nome}</span> {status === 'Inativo' && <Selo>inativa</Selo>}
        </ComApoio>
      ),
    },
    {
      key: 'contratante',
      header: 'Contratante',
      sortable: true,
      cede: { peso: 1, minimoPx: 120 },
      accessor: ({ clienteNome }) => clienteNome || '—',
    },
    {
      key: 'contato',
      header: 'Contato',
      // Without a name, the phone moves up to the main line and the supporting one stays empty, so
      // the number is not repeated.
      render: ({ contatoNome, contatoTelefone }) => (
        <ComApoio apoio={[contatoNome && contatoTelefone]}>{contatoNome || contatoTelefone || '—'}</ComApoio>
      ),
    },
    {
      key: 'cerca',
      header: 'Posição',
      // A house without geo is still valid, but gets an attention badge, because its check-in has
      // no position to compare with. With raioM at 150 the badge reads "cerca de 150 m".
      render: ({ geo }) =>
        geo ? (
          <Selo tom="ok" semPonto discreto>
            cerca de {geo.raioM} m
          </Selo>
        ) : (
          <Selo tom="atencao" semPonto discreto title="O check-in não confere a posição">
            sem cerca
          </Selo>
        ),
    },
    {
      key: 'eventos',
      header: 'Eventos',
      align: 'right',
      sortable: true,
      // A house with no nights shows 0; the dash is kept for a count that has not arrived.
      accessor: ({ id }) => noites(id) ?? '—',
    },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
      // An unknown count differs from 0 and so keeps the button disabled: a house cannot be
      // deleted before it is known whether it has nights. gravando disables it in all rows while a
      // deletion is in progress.
      render: casa => (
        <div className="flex justify-end">
          {pode('editar') && (
            <BotaoIcone title={`Editar ${casa.nome}`} onClick={() => setAberta(casa.id)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          )}
          {pode('excluir') && (
            <BotaoIcone
              title={noites(casa.id) ? `${casa.nome} tem eventos: edite e deixe inativa` : `Apagar ${casa.nome}`}
              disabled={gravando || noites(casa.id) !== 0}
              onClick={() => void apagar(casa)}
            >
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
        </div>
      ),
    },
  ]

  // A new house needs two permissions: the right to insert and podeCriarOutro for 'casas'. "nova"
  // is not the id of any house, so the window receives null and starts blank.
  return (
    <TelaDeLista
      novo={
        pode('inserir') && podeCriarOutro(ator, 'casas') && { texto: 'Nova casa', aoClicar: () => setAberta('nova') }
      }
      leitura={leitura}
      oQue="as casas"
      vazio={{
        icone: <Store />,
        titulo: 'Nenhuma casa ainda.',
        dica: 'Cadastre o lugar onde os eventos acontecem: a porta confere a posição por ele.',
      }}
      lista={lista}
      semAchados="Nenhuma casa com esta busca."
      columns={colunas}
      getRowId={({ id }) => id}
      classeDaLinha={({ status }) => status === 'Inativo' && 'apagado'}
    >
      {aberta && (
        <JanelaDaCasa
          casa={casas.find(c => c.id === aberta) ?? null}
          clientes={clientes}
          aoFechar={() => setAberta(null)}
        />
      )}
    </TelaDeLista>
  )
}
