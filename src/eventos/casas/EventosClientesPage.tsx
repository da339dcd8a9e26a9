import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { AvisoDeRepetidos } from '@/data/ui/pessoas/repetidos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useEventosConfig } from '../noite/useEventosConfig'
import type { ClienteDeEvento } from '../tipos'
import { envioDaFaturaDoContratante } from './envioDaFatura'
import { JanelaDoContratante } from './JanelaDoContratante'
import { useNoitesPor } from './useNoites'

const CONTRATANTES = 'eventos_clientes'

export function EventosClientesPage() {
  const { ator } = useAuth()
  const { data: clientes, loading, error } = useCollection(CONTRATANTES)
  const { data: casas } = useCollection('eventos_locais')
  const noites = useNoitesPor('clienteId')
  const { cfg } = useEventosConfig()
  const { gravar, gravando } = useGravacao()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  /** O id do contratante aberto, ou "novo". */
  const [aberto, setAberto] = useState<string | null>(null)

  const emOrdem = useMemo(
    () =>
      clientes.toSorted(
        (a, b) => Number(a.status === 'Inativo') - Number(b.status === 'Inativo') || compararTexto(a.nome, b.nome),
      ),
    [clientes],
  )
  const achados = emOrdem.filter(c => textoCasa(busca, c.nome, c.cnpj, c.contatoNome, c.telefone, c.email))
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  async function apagar({ id, nome }: ClienteDeEvento) {
    const sim = await pedirConfirmacao({
      titulo: `Excluir ${nome}?`,
      tom: 'perigo',
      mensagem: 'O contratante deixa de existir no sistema. As casas dele ficam sem contratante.',
      confirmar: 'Excluir o contratante',
    })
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
      render: ({ contatoNome, telefone }) => (
        <ComApoio apoio={[contatoNome && telefone]}>{contatoNome || telefone || 'sem dados de contato'}</ComApoio>
      ),
    },
    {
      key: 'casas',
      header: 'Casas',
      align: 'right',
      sortable: true,
      accessor: ({ id }) => casas.filter(({ clienteId }) => clienteId === id).length,
    },
    {
      key: 'eventos',
      header: 'Eventos',
      align: 'right',
      sortable: true,
      accessor: ({ id }) => noites.get(id) ?? 0,
    },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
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
              title={noites.get(cliente.id) ? 'Já teve eventos: edite e deixe inativo' : `Excluir ${cliente.nome}`}
              disabled={gravando || !!noites.get(cliente.id)}
              onClick={() => void apagar(cliente)}
            >
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
        </div>
      ),
    },
  ]

  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          pode('inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberto('novo')}>
              Novo contratante
            </Botao>
          )
        }
      />
      <AvisoDeRepetidos colecao={CONTRATANTES} itens={clientes} onAbrir={({ id }) => setAberto(id)} />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            onChange={texto => mudar({ busca: texto })}
            placeholder="Buscar nome, CNPJ ou contato…"
          />
        }
        mostrando={achados.length}
        total={clientes.length}
        nomeDoItem={['contratante', 'contratantes']}
        onLimpar={() => mudar({ busca: '' })}
      />
      {error && <ErroComTentar mensagem={mensagemDeErro(error, 'ler os contratantes')} />}
      {loading && <Esqueleto linhas={8} altura="h-10" />}
      {!loading && !error && !achados.length && (
        <Vazio
          titulo={clientes.length ? 'Nenhum contratante com esta busca.' : 'Nenhum contratante ainda.'}
          dica={!clientes.length && 'Cadastre quem contrata a equipe: a fatura e o relatório da noite vão para ele.'}
        />
      )}
      {achados.length > 0 && (
        <DataTable
          noEndereco
          columns={colunas}
          data={achados}
          getRowId={({ id }) => id}
          classeDaLinha={({ status }) => status === 'Inativo' && 'apagado'}
        />
      )}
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
    </Pagina>
  )
}
