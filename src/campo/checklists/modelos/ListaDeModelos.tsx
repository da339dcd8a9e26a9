/*
 * Lists the checklist models in a searchable table and lets each user act on them according to
 * their rights. The collection is filtered by text and situation and sorted by name before it
 * reaches the table. Pausing and deleting write directly through gravar, while editing and
 * duplicating put the model in local state, which mounts EditorDoModelo over the list until it
 * closes.
 */
import { comoLista } from '@nuvem/comum/valores'
import { Copy, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto, primeiroNome } from '@/data/texto/basico'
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
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { lerModelo, type ModeloChecklist } from '../checklistMotor'
import { podeEditarModelo } from '../direitos'
import { modeloAtivo } from '../rotinaDosChecklists'
import { EditorDoModelo } from './EditorDoModelo'

/**
 * The remainder test covers both ways of saying every day: no day marked (0) and all seven marked
 * (7). Other lengths list the short names, so [1, 3] gives the names at indexes 1 and 3.
 */
function diasDoModelo({ diasSemana }: Pick<ModeloChecklist, 'diasSemana'>): string {
  // Stored data may not match its type, so the days pass through comoLista before length and map
  // are used.
  const dias = comoLista(diasSemana) as number[]
  return dias.length % 7 === 0 ? 'todo dia' : dias.map(dia => DIAS_DA_SEMANA_CURTOS[dia]).join(', ')
}

function detalhesDoModelo(modelo: ModeloChecklist): string {
  // Items and areas are counted on the model as lerModelo reads it, while the hour and the place
  // below come from the stored fields.
  const { itens, secoes } = lerModelo(modelo)
  const criticos = itens.filter(({ critico }) => critico).length
  return [
    `${itens.length} itens`,
    secoes.length > 1 && `${secoes.length} áreas`,
    criticos > 0 && `${criticos} crítico${criticos > 1 ? 's' : ''}`,
    modelo.horaLimite && `até ${modelo.horaLimite}`,
    diasDoModelo(modelo),
    modelo.postoNome || modelo.clienteNome,
  ]
    .filter(Boolean)
    .join(' · ')
}

interface Aberto {
  modelo: ModeloChecklist | null
  duplicar?: boolean
}

export function ListaDeModelos() {
  const { ator } = useAuth()
  const { data, carregando, erro } = useCollection('checklists')
  const [filtros, mudar] = useFiltrosDaTela({ busca: '', situacao: '' })
  // Null while no editor is open.
  const [aberto, setAberto] = useState<Aberto | null>(null)
  const { gravar, gravando } = useGravacao()
  // Must stay below the hooks, since React needs the same hooks to run in the same order on every
  // render.
  if (!ator) return null
  const insere = atorPode(ator, 'inserir')

  // An empty situation lets every model through. Otherwise two booleans are compared: "Ativo"
  // keeps those where modeloAtivo is true, and "Inativo" those where it is false. The filter makes
  // a new array, so the sort does not reorder the collection's own data.
  const achados = data
    .filter(
      modelo =>
        (!filtros.situacao || (filtros.situacao === 'Ativo') === modeloAtivo(modelo)) &&
        textoCasa(filtros.busca, modelo.nome, modelo.postoNome, modelo.clienteNome, modelo.funcionarioNome),
    )
    .sort((a, b) => compararTexto(a.nome, b.nome))

  const trocarStatus = (modelo: ModeloChecklist) =>
    gravar(async () => {
      // Starts from modeloAtivo and not from the raw status, so the change is the opposite of what
      // the badge and the button show.
      const status = modeloAtivo(modelo) ? 'Inativo' : 'Ativo'
      // Sends the status as it was read beside the new one, limited to that field, so the other
      // fields of the model are not part of this edit.
      await gravarEdicao('checklists', modelo.id, { status: modelo.status }, { status })
      return status === 'Ativo' ? 'Checklist ativado.' : 'Checklist pausado.'
    }, 'mudar o checklist')

  // Asks first and stops on a refusal. The deletion runs inside gravar, so gravando also disables
  // the pause and delete buttons of all rows meanwhile.
  async function excluir(modelo: ModeloChecklist) {
    const sim = await pedirConfirmacao({
      titulo: `Excluir "${modelo.nome}"?`,
      mensagem: 'Os checklists já feitos com ele continuam guardados. Para só deixar de o pedir, pause-o.',
      tom: 'perigo',
      confirmar: 'Excluir',
    })
    if (!sim) return
    await gravar(async () => {
      await deleteItem('checklists', modelo.id)
      return 'Checklist excluído.'
    }, 'excluir o checklist')
  }

  // Built inside the component because the cells depend on the current user and on gravando.
  const colunas: Coluna<ModeloChecklist>[] = [
    {
      key: 'nome',
      header: 'Checklist',
      sortable: true,
      accessor: ({ nome }) => nome,
      cede: { peso: 3, minimoPx: 260 },
      render: modelo => <ComApoio apoio={[detalhesDoModelo(modelo)]}>{modelo.nome}</ComApoio>,
    },
    {
      key: 'marcas',
      header: 'Situação',
      // The visit badge takes precedence: a model used on visits does not show "vai ao cliente"
      // even when it is set to send the report.
      render: modelo => (
        <span className="flex flex-wrap gap-1">
          <Selo tom={modeloAtivo(modelo) ? 'ok' : 'neutro'}>{modeloAtivo(modelo) ? 'Ativo' : 'Inativo'}</Selo>
          {modelo.paraVisita ? (
            <Selo title="Usado na rota de visita do supervisor — não aparece como rotina do posto">da visita</Selo>
          ) : (
            modelo.enviarAoCliente && <Selo tom="info">vai ao cliente</Selo>
          )}
        </span>
      ),
    },
    {
      key: 'acoes',
      header: 'Ações',
      align: 'right',
      // Duplicating depends only on the right to insert, so a user may copy a model they cannot
      // edit. Pausing, editing and deleting need podeEditarModelo, which means an Admin or the
      // creator. Others see who made it, or that only the Admin edits it when no creator's name is
      // stored.
      render: modelo => (
        <span className="flex flex-wrap items-center justify-end gap-1">
          {insere && (
            <BotaoIcone title="Duplicar (criar cópia)" onClick={() => setAberto({ modelo, duplicar: true })}>
              <Copy aria-hidden size={16} />
            </BotaoIcone>
          )}
          {podeEditarModelo(ator, modelo) ? (
            <>
              <Botao variante="escritorio" disabled={gravando} onClick={() => trocarStatus(modelo)}>
                {modeloAtivo(modelo) ? 'Pausar' : 'Ativar'}
              </Botao>
              <BotaoIcone title="Editar" onClick={() => setAberto({ modelo })}>
                <Pencil aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone title="Excluir" disabled={gravando} onClick={() => excluir(modelo)}>
                <Trash2 aria-hidden size={16} />
              </BotaoIcone>
            </>
          ) : (
            <span
              className="text-xs text-slate-600"
              title={modelo.criadoPorNome ? `Criado por ${modelo.criadoPorNome}` : 'Modelo antigo — só o Admin edita'}
            >
              {modelo.criadoPorNome ? `de ${primeiroNome(modelo.criadoPorNome)}` : 'só o Admin edita'}
            </span>
          )}
        </span>
      ),
    },
  ]

  // An error takes the place of the table even during loading. The empty message looks at the
  // unfiltered data, to tell filters that match nothing from a collection with no models. The
  // editor is mounted only while aberto is set, so closing it discards its draft.
  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar checklist, local ou pessoa…"
          />
        }
        filtros={[
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            aoMudar: situacao => mudar({ situacao }),
            opcoes: { Ativo: 'Ativos', Inativo: 'Pausados' },
          },
        ]}
        mostrando={achados.length}
        total={data.length}
        nomeDoItem={['modelo', 'modelos']}
        aoLimpar={() => mudar({ busca: '', situacao: '' })}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os modelos')} />
      ) : carregando ? (
        <Esqueleto linhas={5} altura="h-14" />
      ) : (
        <DataTable
          columns={colunas}
          data={achados}
          getRowId={({ id }) => id}
          emptyMessage={
            data.length ? 'Nenhum modelo com estes filtros.' : 'Nenhum modelo ainda: comece por "Novo checklist".'
          }
          noEndereco="modelos"
        />
      )}
      {aberto && <EditorDoModelo {...aberto} aoFechar={() => setAberto(null)} />}
    </>
  )
}
