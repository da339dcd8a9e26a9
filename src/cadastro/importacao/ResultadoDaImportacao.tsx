/*
 * Reports how an import ended: a notice, the counts, warnings that appear only when their number
 * is above zero, and two tables, one of records to check and one of rows left out.
 * ResultadoDaImportacao takes it all from resultado, renders nothing while there is none, and
 * shows just the notice when it carries no relatorio. Linhas draws both tables and offers each as
 * a CSV.
 */
import { Download } from 'lucide-react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { ImportacaoAtual } from './importacaoAtual'
import type { LinhaDeFora, LinhaDoRelatorio, RelatorioDaImportacao } from './importarPessoas'

/**
 * A function because the two tables share these columns and differ only in the title of the reason
 * column.
 */
const colunas = (doMotivo: string): Coluna<LinhaDoRelatorio>[] => [
  {
    key: 'nome',
    header: 'Nome na planilha',
    sortable: true,
    // A row without a name gets a dash instead of a blank, here and in the unlinked cell below.
    accessor: ({ nome }) => nome || '—',
    cede: { peso: 1, minimoPx: 120 },
    // The name becomes a link only when the row has a fichaId, since without one there is no
    // record to open.
    render: ({ nome, fichaId }) =>
      fichaId ? (
        <LinkDeRota to={`/app/funcionarios?ficha=${encodeURIComponent(fichaId)}`}>{nome}</LinkDeRota>
      ) : (
        nome || '—'
      ),
  },
  { key: 'linha', header: 'Linha', align: 'right', sortable: true, accessor: ({ linha }) => linha },
  {
    key: 'motivo',
    header: doMotivo,
    sortable: true,
    accessor: ({ motivo }) => motivo,
    cede: { peso: 3, minimoPx: 160 },
    // Lets a long reason wrap inside its column rather than run on in one line.
    render: ({ motivo }) => <span className="whitespace-normal">{motivo}</span>,
  },
]

/**
 * apoio accepts false so that callers can write a condition followed by && and a text; false then
 * draws no second line.
 */
const Conta = ({ rotulo, valor, apoio }: { rotulo: string; valor: number; apoio?: string | false }) => (
  <div className="min-w-0">
    <dt className="text-sm text-slate-600">{rotulo}</dt>
    <dd>
      <span className="text-2xl font-semibold text-slate-900 tabular-nums">{valor.toLocaleString('pt-BR')}</span>
      {apoio && <span className="block text-xs text-slate-600">{apoio}</span>}
    </dd>
  </div>
)

const Contas = ({ relatorio }: { relatorio: RelatorioDaImportacao }) => {
  // recusados are mentioned under the skipped rows and jaEmDia under the updated ones, each only
  // when above zero. A jaEmDia of 1200 reads "1.200 já estavam em dia".
  const { criados, atualizados, jaEmDia, pulados, erros, recusados, aConferir } = relatorio
  return (
    <dl className="grid grid-cols-2 gap-x-6 gap-y-3 sm:grid-cols-5">
      <Conta rotulo="Fichas criadas" valor={criados} />
      <Conta
        rotulo="Atualizadas"
        valor={atualizados}
        apoio={jaEmDia > 0 && `${jaEmDia.toLocaleString('pt-BR')} já estavam em dia`}
      />
      <Conta
        rotulo="Linhas puladas"
        valor={pulados}
        apoio={
          recusados.length > 0 && `${quantidadeComNome(recusados.length, 'recusada', 'recusadas')} por não ser gente`
        }
      />
      <Conta rotulo="A conferir" valor={aConferir.length} />
      <Conta rotulo="Com erro" valor={erros.length} />
    </dl>
  )
}

/**
 * Here motivo is the title of the reason column, not a reason, and arquivo names the exported
 * list, not the imported spreadsheet.
 */
interface PropsDasLinhas {
  linhas: LinhaDoRelatorio[]
  titulo: string
  motivo: string
  arquivo: string
}

/**
 * Inside baixar, the destructured motivo is each row's own reason and hides the prop of the same
 * name. Rows are identified by linha, so a line number must not repeat within one list.
 */
function Linhas({ linhas, titulo, motivo, arquivo }: PropsDasLinhas) {
  // An empty list leaves out the title and the button too, so the caller can render both tables
  // without checking.
  if (!linhas.length) return null
  const baixar = () =>
    exportarCsv(
      linhas.map(({ linha, nome, motivo }) => ({ Linha: linha, Nome: nome, Motivo: motivo })),
      arquivo,
    )
  return (
    <div>
      <CartaoTitulo
        acoes={
          <Botao variante="escritorio" icone={<Download aria-hidden size={14} />} onClick={baixar}>
            Baixar a lista
          </Botao>
        }
      >
        {titulo}
      </CartaoTitulo>
      <DataTable columns={colunas(motivo)} data={linhas} getRowId={({ linha }) => String(linha)} />
    </div>
  )
}

/** São milhares os que já saíram e, numa segunda vez, os que já estão no cadastro: primeiro vem o que pede alguma coisa. */
const nadaPede = ({ tipo }: LinhaDeFora) => tipo === 'jaTemFicha' || tipo === 'jaSaiu'

/** O que a importação fez e cada linha que ficou de fora ou pede uma conferência, com o porquê. */
export function ResultadoDaImportacao({ arquivo, resultado }: Pick<ImportacaoAtual, 'arquivo' | 'resultado'>) {
  const { ator } = useAuth()
  // Stays below useAuth so that the hook runs on each render, with or without a result.
  if (!resultado) return null
  // Without an ator this is false and podeAbrir isn't called. The warning about vales still
  // appears, only without its link.
  const abrePedidos = !!ator && podeAbrir(ator.role, 'beneficios-pedidos', ator.permissoes, ator.isSuperAdmin)
  const { aviso, relatorio } = resultado
  // Number turns the test into 0 or 1, so the rows that ask for nothing go to the end. The sort is
  // stable and each half keeps its order: jaSaiu, another type, jaTemFicha becomes the other type,
  // jaSaiu, jaTemFicha. toSorted returns a new array, leaving the report as it was.
  const deFora = relatorio?.deFora.toSorted((a, b) => Number(nadaPede(a)) - Number(nadaPede(b))) ?? []
  // Falls back to an empty list because the notice reads its length even without a report. Records
  // to check give the notice its attention tone only when aviso isn't an error, which is tested
  // first.
  const aConferir = relatorio?.aConferir ?? []
  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <Aviso gravidade={aviso.tipo === 'error' ? 'impede' : aConferir.length ? 'atencao' : 'certo'} papel="status">
        {aviso.texto} <span className="opacity-80">{arquivo}</span>
      </Aviso>
      {relatorio && (
        <>
          <Contas relatorio={relatorio} />
          {relatorio.naoLidas > 0 && (
            <Aviso>
              Faltaram {quantidadeComNome(relatorio.naoLidas, 'linha', 'linhas')}. Importe a mesma planilha de novo para
              continuar: quem tem CPF não entra duas vezes.
            </Aviso>
          )}
          {relatorio.bancoMantido > 0 && (
            <Aviso gravidade="info">
              {quantidadeComNome(relatorio.bancoMantido, 'pessoa ficou', 'pessoas ficaram')} com a conta bancária que já
              tinha: seu acesso não muda contas.
            </Aviso>
          )}
          {relatorio.semDizerDosVales > 0 && (
            <Aviso acoes={abrePedidos && <LinkDeRota to="/app/beneficios-pedidos">Pedidos de benefício</LinkDeRota>}>
              {quantidadeComNome(
                relatorio.semDizerDosVales,
                'pessoa entrou sem dizer se recebe vales',
                'pessoas entraram sem dizer se recebem vales',
              )}
              .
            </Aviso>
          )}
          {!!relatorio.cargosNovos?.length && (
            <Aviso gravidade="info">
              Entraram na lista de cargos: {relatorio.cargosNovos.join(', ')}. Falta pôr o salário base e a CBO deles.
            </Aviso>
          )}
          <Linhas
            linhas={aConferir}
            titulo={`${quantidadeComNome(aConferir.length, 'ficha entrou', 'fichas entraram')} com algo a conferir`}
            motivo="O que conferir na ficha"
            arquivo="linhas-a-conferir-da-importacao"
          />
          <Linhas
            linhas={deFora}
            titulo={`${quantidadeComNome(deFora.length, 'linha ficou', 'linhas ficaram')} de fora`}
            motivo="Por que ficou de fora"
            arquivo="linhas-de-fora-da-importacao"
          />
        </>
      )}
    </SecaoDaPagina>
  )
}
