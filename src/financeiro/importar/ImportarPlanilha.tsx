/*
 * Puts a button on the screen that opens a window for importing a spreadsheet of bills to pay or
 * to receive. The window keeps no import logic: `useImportacao` holds the sheet read, the
 * progress, the failure and the result, and the markup follows that state from choosing a file, to
 * the preview, to the outcome. Nothing is sent until the second footer button hands the rows
 * already read to `importar`. Once there is a result it takes the place of the preview, and the
 * footer offers only to close.
 */
import { FileUp } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Janela } from '@/data/ui/janelas/Janela'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { type LinhaImportada, type PlanilhaLida, resumoDaImportacao, SISTEMA_DE_ORIGEM } from './planilhaDeAgendamentos'
import { type Lado, type ResultadoDaImportacao, useImportacao } from './useImportacao'

/**
 * Kept outside the component so that the table receives the same array on every render.
 */
const COLUNAS: Coluna<LinhaImportada>[] = [
  {
    key: 'descricao',
    header: 'Lançamento',
    cede: { peso: 1, minimoPx: 160 },
    render: l => <ComApoio apoio={[l.contraparte]}>{l.descricao}</ComApoio>,
  },
  { key: 'linha', header: 'Linha', align: 'right', accessor: l => l.linha },
  { key: 'vencimento', header: 'Vencimento', render: l => diaBr(l.vencimentoISO) },
  { key: 'valor', header: 'Valor', align: 'right', render: l => formatarCentavos(l.valorCentavos) },
  { key: 'situacao', header: 'Situação', render: l => (l.pago ? <Selo tom="ok">Pago</Selo> : <Selo>Em aberto</Selo>) },
]

/**
 * The text itself is the React key, which counts on the messages within one list being different
 * from each other.
 */
const Avisos = ({ textos }: { textos: readonly string[] }) => (
  <ListaDeAvisos aVista={3}>
    {textos.map(texto => (
      <Aviso key={texto}>{texto}</Aviso>
    ))}
  </ListaDeAvisos>
)

/**
 * Shows what would be recorded, before anything is. A sheet with no usable rows still shows its
 * warnings, but neither totals nor table. `chave` can identify the table rows because the reader
 * adds a suffix to repeated ones.
 */
function Previa({ linhas, avisos }: PlanilhaLida) {
  const { qtd, abertos, pagos, total } = resumoDaImportacao(linhas)
  // Amounts were stored without their sign, so this flag is the last trace of it. Only a mixture
  // is worth a warning: 3 negatives in 10 rows show it, while 0 or 10 in 10 do not, since a sheet
  // may write all its payables as negative.
  const negativas = linhas.filter(({ sinalNegativo }) => sinalNegativo).length
  return (
    <>
      <Avisos textos={avisos} />
      {negativas > 0 && negativas < qtd && (
        <Aviso>
          {pluralizar(negativas, 'linha tem', 'linhas têm')} valor negativo, e tudo entra sem o sinal: confira se a
          planilha não mistura contas a pagar e a receber.
        </Aviso>
      )}
      {qtd > 0 && (
        <>
          <Indicadores
            itens={[
              { rotulo: 'Em aberto', valor: formatarCentavos(abertos) },
              { rotulo: 'Já pago', valor: formatarCentavos(pagos) },
              { rotulo: 'Total', valor: formatarCentavos(total) },
            ]}
          />
          <DataTable columns={COLUNAS} data={linhas} getRowId={({ chave }) => chave} pageSize={10} />
        </>
      )}
    </>
  )
}

/**
 * Covers complete and interrupted imports alike. `faltam` counts rows still to be recorded; with a
 * `falha` the notice is a blocking one that includes the reason, and without it only a caution.
 * Refused rows are a separate matter: they were tried, and their reasons are listed at the end.
 */
const Resultado = ({ criadas, recusas, faltam, falha }: ResultadoDaImportacao) => (
  <>
    <Aviso papel="status" gravidade={criadas ? 'certo' : 'info'}>
      {pluralizar(criadas, 'linha importada', 'linhas importadas')}
      {recusas.length > 0 && `; ${pluralizar(recusas.length, 'ficou', 'ficaram')} de fora`}.
    </Aviso>
    {faltam > 0 && (
      <Aviso gravidade={falha ? 'impede' : 'atencao'}>
        A importação parou com {pluralizar(faltam, 'linha', 'linhas')} por gravar{falha && `: ${falha}`}. Importe o
        mesmo arquivo de novo: o que já entrou não se repete.
      </Aviso>
    )}
    <Avisos textos={recusas} />
  </>
)

function JanelaDaImportacao({ lado, aoFechar }: { lado: Lado; aoFechar: () => void }) {
  const { planilha, resultado, andamento, falha, pronto, ler, importar, parar } = useImportacao(lado)
  // The footer button opens the file picker by clicking the input of `SeletorDeArquivo` through
  // this ref.
  const seletor = useRef<HTMLInputElement>(null)
  // `planilha` may be empty, the word 'lendo' or the sheet read. Folding the first two into null
  // lets the title, footer and preview test `lida` alone; the places that must tell reading from
  // empty still look at `planilha`.
  const lida = planilha === 'lendo' ? null : planilha
  return (
    <Janela
      open
      size="xl"
      title={`Importar contas a ${lado}`}
      subtitulo={lida?.nome}
      salvando={!!andamento}
      aoFechar={aoFechar}
      footer={
        resultado ? (
          <Botao onClick={aoFechar}>Concluir</Botao>
        ) : (
          <>
            <Botao
              variante={lida?.linhas.length ? 'secundario' : 'primario'}
              disabled={!!andamento || planilha === 'lendo'}
              onClick={() => seletor.current?.click()}
            >
              {lida ? 'Trocar o arquivo' : 'Escolher o arquivo'}
            </Botao>
            {!!lida?.linhas.length && (
              <Botao disabled={!pronto || !!andamento} onClick={() => importar(lida)}>
                Importar {pluralizar(lida.linhas.length, 'linha', 'linhas')}
              </Botao>
            )}
          </>
        )
      }
    >
      <div className="flex flex-col gap-4">
        <SeletorDeArquivo
          ref={seletor}
          accept=".xlsx,.xls,.csv"
          aria-label="Planilha"
          aoEscolher={([arquivo]) => ler(arquivo)}
        />
        {!planilha && (
          <p className="text-sm text-slate-700">
            Escolha a exportação de agendamentos do {SISTEMA_DE_ORIGEM} (.xlsx, .xls ou .csv), só com as contas a {lado}
            . Você confere as linhas antes de gravar, e a que já foi importada não entra de novo.
          </p>
        )}
        {falha && <Aviso gravidade="impede">{falha}</Aviso>}
        {planilha === 'lendo' && <Esqueleto linhas={5} />}
        <BarraDeAndamento rotulo="Importando" andamento={andamento} aoParar={parar} />
        {resultado ? <Resultado {...resultado} /> : lida && <Previa {...lida} />}
      </div>
    </Janela>
  )
}

/** O botão e a janela dele. */
export function ImportarPlanilha({ lado }: { lado: Lado }) {
  const { ator } = useAuth()
  // The window is mounted only while this is true, so local state inside it is dropped on closing
  // and the next opening starts anew.
  const [aberta, setAberta] = useState(false)
  // This return has to stay below the hooks, because React needs them called in the same order on
  // every render, including those where `ator` has not arrived.
  if (!ator || !atorPode(ator, 'inserir')) return null
  return (
    <>
      <Botao variante="secundario" icone={<FileUp aria-hidden size={16} />} onClick={() => setAberta(true)}>
        Importar planilha
      </Botao>
      {aberta && <JanelaDaImportacao lado={lado} aoFechar={() => setAberta(false)} />}
    </>
  )
}
