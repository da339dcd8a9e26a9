/*
 * Lists the cost sheets that belong to the user's current company scope and lets each be opened,
 * printed or deleted. Every visible sheet is priced once, in the memoised `linhas`, and that row
 * then feeds the columns, the filters, the printed paper and the delete confirmation, so they
 * agree on the figures. The rows pass through `useListaFiltrada` before `TelaDeLista` draws them.
 * The `aberta` state decides whether the editing window is mounted and for which sheet, while
 * `pode` gates creating, saving and deleting.
 */
import { Printer, Table2, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { TELAS_DOS_CAMPOS } from '@/data/contador/mapeamentos'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { FaixaDaCentral } from '@/shell/contador/FaixaDaCentral'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { JanelaDaPlanilha } from './JanelaDaPlanilha'
import { papelDaPlanilha } from './papelDaPlanilha'
import { type CalculoDaPlanilha, calcularPlanilha } from './planilhaCusto'
import { PLANILHAS_DE_CUSTO, type PlanilhaDeCusto, type StatusDaPlanilha } from './tipos'

/**
 * A sheet joined with what the table needs but the record does not hold ready: its calculation and
 * the name of its post, which is empty when the post is unset or not found.
 */
interface Linha {
  planilha: PlanilhaDeCusto
  calculo: CalculoDaPlanilha
  posto: string
}

/**
 * The `Record` over `StatusDaPlanilha` makes the type check fail if a status is added without a
 * tone.
 */
const TOM_DO_STATUS: Readonly<Record<StatusDaPlanilha, 'neutro' | 'info' | 'ok' | 'grave'>> = {
  Rascunho: 'neutro',
  Enviada: 'info',
  Aprovada: 'ok',
  Perdida: 'grave',
}

/**
 * An empty client name becomes a value of its own, so sheets without a client can still be picked
 * in the filter. The delete confirmation uses the same wording.
 */
const FILTROS = [
  { campo: 'cliente', rotulo: 'Cliente', de: ({ planilha }: Linha) => planilha.clienteNome || 'sem cliente' },
  { campo: 'situacao', rotulo: 'Situação', de: ({ planilha }: Linha) => planilha.status },
] as const

const COLUNAS: Coluna<Linha>[] = [
  {
    key: 'titulo',
    header: 'Planilha',
    sortable: true,
    accessor: ({ planilha }) => planilha.titulo,
    cede: { peso: 3, minimoPx: 200 },
    // When the post has the same name as the sheet, the expression yields false instead of the
    // name, so the same text is not handed over twice.
    render: ({ planilha, posto }) => (
      <ComApoio apoio={[planilha.clienteNome, posto !== planilha.titulo && posto]}>{planilha.titulo}</ComApoio>
    ),
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    accessor: ({ planilha }) => planilha.status,
    render: ({ planilha }) => <Selo tom={TOM_DO_STATUS[planilha.status]}>{planilha.status}</Selo>,
  },
  {
    key: 'pessoas',
    header: 'Pessoas',
    align: 'right',
    sortable: true,
    accessor: ({ calculo }) => calculo.pessoas,
  },
  {
    key: 'custo',
    header: 'Custo',
    align: 'right',
    sortable: true,
    // The accessor gives raw cents and `render` the formatted text. Comparing the text would put
    // "1.000" before "900".
    accessor: ({ calculo }) => calculo.custoTotalCentavos,
    render: ({ calculo }) => formatarCentavos(calculo.custoTotalCentavos),
  },
  {
    key: 'preco',
    header: 'Preço do mês',
    align: 'right',
    sortable: true,
    accessor: ({ calculo }) => calculo.totalCentavos,
    render: ({ calculo }) => formatarCentavos(calculo.totalCentavos),
  },
]

export function PlanilhaCustoPage() {
  const { ator } = useAuth()
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const { pertenceEmpresa } = useEmpresa()
  const { gravar, gravando } = useGravacao()
  // Whatever the hook returns besides `data` is kept together as `leitura` and handed whole to
  // `TelaDeLista`.
  const { data: planilhas, ...leitura } = useCollection(PLANILHAS_DE_CUSTO)
  const { data: clientes } = useCollection('clientes')
  const { data: empresas } = useCollection('empresas')
  const { data: postos } = useCollection('postos')
  const { config } = useParametrosDP()
  // Three cases: null means the window is closed, `{ planilha: null }` means a new sheet, and `{
  // planilha }` means an existing one. The wrapper object is what tells "closed" from "new".
  const [aberta, setAberta] = useState<{ planilha: PlanilhaDeCusto | null } | null>(null)
  // With no actor loaded every action is denied, so the buttons stay hidden until the session is
  // known.
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  // Sheets are filtered by company before `calcularPlanilha` runs, so those out of scope cost no
  // work. `pertenceEmpresa` is a dependency because a change in it changes which rows qualify. The
  // sort works on the new array made by `filter` and `map`, leaving the collection's own array in
  // its order.
  const linhas = useMemo(() => {
    const nomes = new Map(postos.map(({ id, nome }) => [id, nome]))
    return planilhas
      .filter(({ empresaId }) => pertenceEmpresa(empresaId))
      .map(planilha => ({
        planilha,
        calculo: calcularPlanilha(planilha),
        posto: nomes.get(planilha.postoId ?? '') ?? '',
      }))
      .sort((a, b) => compararTexto(a.planilha.titulo, b.planilha.titulo))
  }, [planilhas, postos, pertenceEmpresa])
  const lista = useListaFiltrada(linhas, {
    nomeDoItem: ['planilha', 'planilhas'],
    busca: 'Planilha, cliente ou posto…',
    nomeDe: ({ planilha }) => planilha.titulo,
    extraDe: ({ planilha, posto }) => `${planilha.clienteNome ?? ''} ${posto}`,
    filtros: FILTROS,
  })

  // The brand comes from the company recorded on the sheet, looked up by id, and not from
  // whichever company is being viewed. The row's calculation goes along, so the paper shows the
  // same total as the table.
  function imprimir({ planilha, calculo }: Linha) {
    const marca = marcaDaEmpresa(
      empresas.find(({ id }) => id === planilha.empresaId),
      identidade,
    )
    // A non-empty return is a message for the user, shown as an error; otherwise nothing is
    // announced.
    const recado = abrirPapel(papelDaPlanilha(planilha, marca, calculo), 'a planilha de custo')
    if (recado) notify(recado, 'error')
  }

  // The confirmation repeats title, client, status and price so that the user can recognise the
  // sheet, since the deletion cannot be undone.
  async function excluir({ planilha, calculo }: Linha) {
    const sim = await pedirConfirmacao({
      titulo: 'Excluir a planilha de custo?',
      tom: 'perigo',
      detalhes: [
        { rotulo: 'Planilha', valor: planilha.titulo },
        { rotulo: 'Cliente', valor: planilha.clienteNome || 'sem cliente' },
        { rotulo: 'Situação', valor: planilha.status },
        { rotulo: 'Valor', valor: formatarCentavos(calculo.totalCentavos) },
      ],
      aviso: 'Não dá para desfazer.',
      confirmar: 'Excluir a planilha',
      cancelar: 'Manter',
    })
    if (sim)
      await gravar(async () => {
        // The await has to come before the return: if the deletion rejects, the success text is
        // not reached.
        await deleteItem(PLANILHAS_DE_CUSTO, planilha.id)
        return 'Planilha excluída.'
      }, 'excluir a planilha')
  }

  // Built inside the component, unlike `COLUNAS`, because its buttons close over the permissions,
  // the `gravando` flag and the two handlers above.
  const acoes: Coluna<Linha> = {
    key: 'acoes',
    header: <span className="sr-only">Ações</span>,
    align: 'right',
    // Printing asks for no permission here, while deleting needs 'excluir' and is disabled while a
    // write is in progress.
    render: linha => (
      <span className="flex justify-end gap-1">
        <BotaoIcone title="Imprimir" aria-label={`Imprimir: ${linha.planilha.titulo}`} onClick={() => imprimir(linha)}>
          <Printer aria-hidden size={16} />
        </BotaoIcone>
        {pode('excluir') && (
          <BotaoIcone
            title="Excluir"
            aria-label={`Excluir: ${linha.planilha.titulo}`}
            disabled={gravando}
            onClick={() => void excluir(linha)}
          >
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        )}
      </span>
    ),
  }
  // Opening a row does not depend on permission: without 'editar' the window still opens, but with
  // `podeSalvar` false. For a new sheet the permission tested is 'inserir'. Since the window is
  // mounted only while `aberta` is set, closing it discards its local state.
  return (
    <TelaDeLista
      subtitulo="Quanto custa um posto, do salário ao preço, no formato que o comprador conhece."
      novo={pode('inserir') && { texto: 'Nova planilha', aoClicar: () => setAberta({ planilha: null }) }}
      leitura={leitura}
      oQue="as planilhas de custo"
      vazio={{
        icone: <Table2 />,
        titulo: 'Nenhuma planilha de custo',
        dica: 'Monte o custo de um posto: funções, encargos, benefícios, administração e tributos.',
      }}
      lista={lista}
      semAchados="Nenhuma planilha com esses filtros."
      columns={[...COLUNAS, acoes]}
      getRowId={({ planilha }) => planilha.id}
      aoAbrir={({ planilha }) => setAberta({ planilha })}
    >
      <FaixaDaCentral alcance="planilhas_custo" tela={TELAS_DOS_CAMPOS.planilhas} />
      {aberta && (
        <JanelaDaPlanilha
          planilha={aberta.planilha}
          cadastros={{ clientes, empresas, postos, cargos: config.cargos }}
          podeSalvar={pode(aberta.planilha ? 'editar' : 'inserir')}
          aoFechar={() => setAberta(null)}
        />
      )}
    </TelaDeLista>
  )
}
