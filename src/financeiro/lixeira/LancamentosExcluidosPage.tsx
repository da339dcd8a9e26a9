/*
 * The page of excluded entries, with two tabs: what sits in the bin and can still come back, and
 * what was erased for good. `useLixeira` feeds both lists. From the first tab a row opens its
 * history, is restored after a confirmation, or goes to a window that asks for a reason before
 * erasing it; the actions themselves live in `acoes`.
 */
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import type { ColecaoDeLancamentos } from '@/data/lancamentos/trilhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Janela } from '@/data/ui/janelas/Janela'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { recusaDoMotivo } from '@/faturamento/aprovar/alcadaDoFaturamento'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro, mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { apagar, restaurar } from './acoes'
import { HistoricoDoLancamento } from './HistoricoDoLancamento'
import { recusaDoApagamento } from './recusas'
import { type Apagado, type LinhaDaLixeira, useLixeira } from './useLixeira'

/**
 * Serves as the `render` of both tables: the row itself is the argument, and `colecao` is all it
 * reads. Faturas are money coming in; the other collection is money going out.
 */
const Sentido = ({ colecao }: { colecao: ColecaoDeLancamentos }) =>
  colecao === 'faturas' ? <Selo tom="ok">Entrada</Selo> : <Selo>Saída</Selo>

const quandoEQuem = (quando: string, quem: string) => <ComApoio apoio={[quem]}>{dataHoraBr(quando) || '—'}</ComApoio>
/**
 * `whitespace-normal` lets long text wrap inside its cell.
 */
const corrido = (texto: string) => <span className="whitespace-normal">{texto}</span>

/**
 * Held outside the component so the array keeps its identity between renders. The actions column
 * is not here because it depends on who is looking.
 */
const DOS_EXCLUIDOS: Coluna<LinhaDaLixeira>[] = [
  {
    key: 'descricao',
    header: 'Lançamento',
    render: l => <ComApoio apoio={[l.contraparte]}>{corrido(l.descricao)}</ComApoio>,
  },
  { key: 'sentido', header: 'Sentido', render: Sentido },
  { key: 'vencimento', header: 'Vencimento', render: l => diaBr(l.vencimento) || '—' },
  { key: 'valor', header: 'Valor', align: 'right', render: l => formatarCentavos(l.valorCentavos) },
  { key: 'quando', header: 'Excluído em', render: l => quandoEQuem(l.quando, l.por) },
  { key: 'motivo', header: 'Motivo', render: l => corrido(l.motivo) },
]

/**
 * An erased row holds a copy of the entry in `doc`, so description and value are read from there,
 * while who, when and why belong to the erasing.
 */
const DOS_APAGADOS: Coluna<Apagado>[] = [
  {
    key: 'descricao',
    header: 'Lançamento',
    render: l => <ComApoio apoio={[l.contraparte]}>{corrido(l.doc.descricao || '—')}</ComApoio>,
  },
  { key: 'sentido', header: 'Sentido', render: Sentido },
  { key: 'valor', header: 'Valor', align: 'right', render: l => formatarCentavos(l.doc.valorCentavos) },
  { key: 'quando', header: 'Apagado em', render: l => quandoEQuem(l.apagadoEm, l.apagadoPor) },
  { key: 'motivo', header: 'Motivo', render: l => corrido(l.motivo) },
]

/**
 * The refusal that depends on the entry comes before the one about the text: when the entry itself
 * cannot be erased, no wording of the reason gets past it. An error from `apagar` is left for the
 * window to phrase with `mensagemDeErroDaFatura`.
 */
const JanelaDeApagar = ({ linha, aoFechar }: { linha: LinhaDaLixeira; aoFechar: () => void }) => (
  <JanelaDeMotivo
    aberto
    titulo="Apagar de vez"
    resumo={`"${linha.descricao}", de ${formatarCentavos(linha.valorCentavos)}, não poderá mais ser restaurado.`}
    rotulo="Motivo"
    dica="Fica guardado com uma cópia do lançamento e o seu nome."
    botao="Apagar de vez"
    conferir={texto => recusaDoApagamento(linha.doc) ?? recusaDoMotivo(texto)}
    oQueSeFazia="apagar de vez"
    fraseDoErro={mensagemDeErroDaFatura}
    aoFechar={aoFechar}
    aoConfirmar={motivo => apagar(linha, motivo)}
  />
)

/**
 * Row ids join collection and document id, so a fatura and an expense that share an id remain two
 * rows.
 */
function Excluidos({ linhas }: { linhas: readonly LinhaDaLixeira[] }) {
  const { ator } = useAuth()
  const notify = useToast()
  const { fechadoAte } = useParametrosDP().config
  // Keeps the row itself, not its id, so the window goes on showing it even if the list changes
  // underneath.
  const [aberta, setAberta] = useState<LinhaDaLixeira | null>(null)
  // Separate from `aberta`: erasing and reading the history are different windows, and null closes
  // each one.
  const [apagando, setApagando] = useState<LinhaDaLixeira | null>(null)
  // `fechadoAte` and `notify` are passed in because `restaurar` is a plain function and cannot
  // call hooks.
  const acoes = (linha: LinhaDaLixeira) => (
    <div className="flex justify-end gap-2">
      <Botao variante="escritorio" onClick={() => restaurar(linha, fechadoAte, notify)}>
        Restaurar
      </Botao>
      {ator && atorPode(ator, 'excluir') && (
        <Botao variante="escritorio" onClick={() => setApagando(linha)}>
          Apagar de vez
        </Botao>
      )}
    </div>
  )
  // The whole actions column hangs on "editar", and inside it the erase button also asks for
  // "excluir". With no `ator`, the table shows without actions.
  const edita = ator && atorPode(ator, 'editar')
  return (
    <>
      <DataTable
        noEndereco
        columns={
          edita ? [...DOS_EXCLUIDOS, { key: 'acoes', header: 'Ações', align: 'right', render: acoes }] : DOS_EXCLUIDOS
        }
        data={linhas}
        getRowId={({ colecao, doc }) => `${colecao}/${doc.id}`}
        aoAbrir={setAberta}
        emptyMessage="Nenhuma conta a pagar ou fatura foi excluída."
      />
      {aberta && (
        <Janela open title={aberta.descricao} aoFechar={() => setAberta(null)}>
          <HistoricoDoLancamento lancamento={aberta.doc} />
        </Janela>
      )}
      {apagando && <JanelaDeApagar linha={apagando} aoFechar={() => setApagando(null)} />}
    </>
  )
}

/**
 * The keys are the values of `aba`, and the same object feeds the hook that holds the view and the
 * switch that changes it.
 */
const ABAS = { excluidos: 'Excluídos', apagados: 'Apagados de vez' }

export function LancamentosExcluidosPage() {
  // Called above the tabs, so changing tab does not unmount the reading. An error takes precedence
  // over loading, and both over the lists.
  const { linhas, apagados, carregando, erro } = useLixeira()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Lançamentos excluídos"
        subtitulo="Contas a pagar e faturas que saíram de todas as contas. Daqui elas voltam, ou se apagam de vez."
        acoes={<Segmentos rotulo="O que mostrar" valor={aba} aoMudar={setAba} opcoes={ABAS} />}
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os lançamentos')} />
      ) : carregando ? (
        <Esqueleto linhas={5} altura="h-10" />
      ) : aba === 'excluidos' ? (
        <Excluidos linhas={linhas} />
      ) : (
        <DataTable
          noEndereco
          columns={DOS_APAGADOS}
          data={apagados}
          getRowId={({ id }) => id}
          emptyMessage="Nada foi apagado de vez."
        />
      )}
    </Pagina>
  )
}
