/*
 * Lists the contratantes and opens the window that creates or edits one. The rows come from a live
 * collection, sorted and then filtered by the search, while the houses and the count of nights are
 * read separately and only feed columns and the delete button. A single state, aberto, says which
 * window is open. Deleting is possible only for someone with the right, and once the count of
 * nights is known to be zero.
 */
import { Handshake, Pencil, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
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
import { AvisoDeRepetidos } from '@/data/ui/pessoas/repetidos'
import { useAuth } from '@/sessao/contexto'
import { cuidaDaOperacao } from '../direitos'
import { useEventosConfig } from '../noite/useEventosConfig'
import { envioDaFaturaDoContratante } from './envioDaFatura'
import { JanelaDoContratante } from './JanelaDoContratante'
import { useNoitesPor } from './useNoites'

/**
 * The same collection is read, deleted from and checked for repeated records, so its name is kept
 * in one place.
 */
const CONTRATANTES = 'eventos_clientes'

export function EventosClientesPage() {
  const { ator } = useAuth()
  const { data: clientes, ...leitura } = useCollection(CONTRATANTES)
  // The loading state of the houses stays apart from that of the list: the contratantes show
  // without waiting for it.
  const { data: casas, ...dasCasas } = useCollection('eventos_locais')
  // Gives the number of nights for an id, or no value while that is not known; the code below
  // treats the two cases differently.
  const noites = useNoitesPor('clienteId')
  const { cfg } = useEventosConfig()
  const { gravar, gravando } = useGravacao()
  /** O id do contratante aberto, ou "novo". */
  const [aberto, setAberto] = useState<string | null>(null)

  // Active ones come first, because false becomes 0 and true becomes 1; the name decides only
  // between equals. toSorted returns a copy and leaves the collection's array untouched.
  const emOrdem = useMemo(
    () =>
      clientes.toSorted(
        (a, b) => Number(a.status === 'Inativo') - Number(b.status === 'Inativo') || compararTexto(a.nome, b.nome),
      ),
    [clientes],
  )
  const lista = useListaFiltrada(emOrdem, {
    nomeDoItem: ['contratante', 'contratantes'],
    busca: 'Buscar nome, CNPJ ou contato…',
    nomeDe: ({ nome }) => nome,
    // join turns missing fields into empty text, so "undefined" never becomes searchable.
    extraDe: ({ cnpj, contatoNome, telefone, email }) => [cnpj, contatoNome, telefone, email].join(' '),
  })
  const pode = (acao: string) => cuidaDaOperacao(ator, acao)

  async function apagar({ id, nome }: ClienteDeEvento) {
    const sim = await pedirConfirmacao({
      titulo: `Excluir ${nome}?`,
      tom: 'perigo',
      mensagem: 'O contratante deixa de existir no sistema. As casas dele ficam sem contratante.',
      confirmar: 'Excluir o contratante',
    })
    // gravar receives the work, which returns the success sentence, and the name of what was being
    // attempted. Closing the question without confirming ends here with nothing done.
    if (sim)
      await gravar(async () => {
        await deleteItem(CONTRATANTES, id)
        return 'Contratante excluído.'
      }, 'excluir o contratante')
  }

  const colunas: Coluna<ClienteDeEvento>[] = [
    {
      key: 'contratante',
      header: 'Contratante',
      sortable: true,
      accessor: ({ nome }) => nome,
      render: cliente => (
        <ComApoio
          apoio={[envioDaFaturaDoContratante(cliente, cfg).levaTermo && 'A fatura vai com o termo (equipe e horários)']}
        >
          <span className="font-medium">{cliente.nome}</span> {cliente.status === 'Inativo' && <Selo>inativo</Selo>}
        </ComApoio>
      ),
    },
    { key: 'cnpj', header: 'CNPJ', accessor: ({ cnpj }) => cnpj || '—' },
    {
      key: 'contato',
      header: 'Contato',
      // The phone goes to the supporting line only when the name takes the main one; otherwise it
      // would appear twice.
      render: ({ contatoNome, telefone }) => (
        <ComApoio apoio={[contatoNome && telefone]}>{contatoNome || telefone || 'sem dados de contato'}</ComApoio>
      ),
    },
    {
      key: 'casas',
      header: 'Casas',
      align: 'right',
      sortable: true,
      // While the houses are loading or have failed, a dash is shown, since a 0 would claim that
      // the contratante has none.
      accessor: ({ id }) =>
        dasCasas.carregando || dasCasas.erro ? '—' : casas.filter(({ clienteId }) => clienteId === id).length,
    },
    {
      key: 'eventos',
      header: 'Eventos',
      align: 'right',
      sortable: true,
      // ?? rather than ||, so that a known 0 is shown as 0 and only an unknown count becomes a
      // dash.
      accessor: ({ id }) => noites(id) ?? '—',
    },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
      // The comparison with 0 also disables deletion while the count is unknown. The advice to
      // make it inactive appears only when there really are nights.
      render: cliente => (
        <div className="flex justify-end">
          {pode('editar') && (
            <BotaoIcone title={`Editar ${cliente.nome}`} onClick={() => setAberto(cliente.id)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          )}
          {pode('excluir') && (
            <BotaoIcone
              aria-label={`Excluir ${cliente.nome}`}
              title={noites(cliente.id) ? 'Já teve eventos: edite e deixe inativo' : `Excluir ${cliente.nome}`}
              disabled={gravando || noites(cliente.id) !== 0}
              onClick={() => void apagar(cliente)}
            >
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
        </div>
      ),
    },
  ]

  // "novo" matches no id, so the search gives null and the window opens blank. The key changes
  // with aberto, so going from one contratante to another inside the window mounts it again
  // instead of keeping what was typed for the previous one.
  return (
    <TelaDeLista
      novo={pode('inserir') && { texto: 'Novo contratante', aoClicar: () => setAberto('novo') }}
      leitura={leitura}
      oQue="os contratantes"
      vazio={{
        icone: <Handshake />,
        titulo: 'Nenhum contratante ainda.',
        dica: 'Cadastre quem contrata a equipe: a fatura e o relatório da noite vão para ele.',
      }}
      antes={
        pode('editar') && (
          <AvisoDeRepetidos colecao={CONTRATANTES} itens={clientes} aoAbrir={({ id }) => setAberto(id)} />
        )
      }
      lista={lista}
      semAchados="Nenhum contratante com esta busca."
      columns={colunas}
      getRowId={({ id }) => id}
      classeDaLinha={({ status }) => status === 'Inativo' && 'apagado'}
    >
      {aberto && (
        <JanelaDoContratante
          key={aberto}
          contratante={clientes.find(c => c.id === aberto) ?? null}
          todos={clientes}
          cfg={cfg}
          aoAbrir={({ id }) => setAberto(id)}
          aoFechar={() => setAberto(null)}
        />
      )}
    </TelaDeLista>
  )
}
