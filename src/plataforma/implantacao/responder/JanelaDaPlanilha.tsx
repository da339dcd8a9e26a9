/*
 * Brings spreadsheet rows into a list answer in two steps: choose a file, then check what was
 * understood before anything enters the list. Reading the file only fills the planilha state; the
 * checked result is derived from it and from the items already there. The window shows the file
 * chooser while planilha is null and the check once it is set. Only the confirm button calls
 * aoImportar, and only with the rows that passed, so rows with errors can be fixed in the file and
 * the file chosen again.
 */
import { Download } from 'lucide-react'
import { useMemo, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { AreaDaPlanilha } from '@/data/planilha/AreaDaPlanilha'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
import type { Celula } from '@/data/planilha/celula'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { avisoDoMesAntesDoDia } from '@/data/planilha/mesAntesDoDia'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { useToast } from '@/data/ui/avisos/toasts'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import {
  colunasDaPlanilha,
  type ErroDaPlanilha,
  idsDasLinhas,
  importarLinhasDaLista,
  type LinhasImportadas,
} from '../planilha'
import type { ItemDaResposta, PerguntaDaImplantacao } from '../tipos'
import type { OQueSeEscolhe } from './CampoDaImplantacao'

/**
 * A file already split in two: the first row as headers, the others as data. Cells stay as read
 * here; turning them into answers is left to importarLinhasDaLista.
 */
interface Planilha {
  arquivo: string
  cabecalhos: readonly Celula[]
  linhas: readonly (readonly Celula[])[]
}

interface Props {
  pergunta: PerguntaDaImplantacao
  /**
   * Items already in the list. They feed both the comparison that counts repeated rows and the
   * generator of ids for the new ones.
   */
  existentes: readonly ItemDaResposta<string>[]
  escolhas: OQueSeEscolhe
  aoImportar: (itens: readonly ItemDaResposta<string>[]) => void
  aoFechar: () => void
}

/**
 * Not every error points at a column, so that cell may be blank. The message column is the one
 * that gives up width, down to 220 pixels.
 */
const COLUNAS_DOS_ERROS: readonly Coluna<ErroDaPlanilha>[] = [
  { key: 'linha', header: 'Linha', align: 'right', accessor: ({ linha }) => linha },
  { key: 'coluna', header: 'Coluna', accessor: ({ coluna }) => coluna ?? '' },
  { key: 'mensagem', header: 'O que corrigir', cede: { peso: 1, minimoPx: 220 }, accessor: ({ mensagem }) => mensagem },
]

const entreAspas = (textos: readonly string[]) => textos.map(texto => `“${texto}”`).join(', ')

/** Numa coluna de datas, o mês antes do dia troca as outras sem erro nenhum. */
function avisoDasDatas(pergunta: PerguntaDaImplantacao, { cabecalhos, linhas }: Planilha): string | null {
  // One entry per header, in header order, so a position in ids is also the position of the cell
  // in each row.
  const ids = colunasDaPlanilha(pergunta, cabecalhos)
  // For a date field under the second header, lugar is 1 and the check receives linha[1] of every
  // row. It gets the whole column at once, since one ambiguous date alone does not tell the order
  // of day and month.
  const avisos = ids.map((id, lugar) => {
    const ehData = pergunta.campos.some(campo => campo.id === id && campo.tipo === 'data')
    return ehData ? avisoDoMesAntesDoDia(linhas.map(linha => linha[lugar])) : null
  })
  // Only the first warning found is shown, even when several date columns have one; null means
  // there is nothing to warn about.
  return avisos.find(Boolean) ?? null
}

/**
 * Separates what blocks from what only informs: missing columns are shown as an impediment,
 * ignored columns as information, and the date warning does not stop the import. Rows with
 * problems are listed below with their line number, and the good ones can still go in.
 */
function Conferencia({ lidas, aviso }: { lidas: LinhasImportadas; aviso: string | null }) {
  const { boas, total, repetidas, colunasIgnoradas, faltamColunas, erros } = lidas
  return (
    <div className="flex flex-col gap-3">
      <Dito className="text-sm text-slate-700">
        {boas.length} de {quantidadeComNome(total, 'linha entra', 'linhas entram')} na lista.
        {repetidas.length > 0 && ` ${quantidadeComNome(repetidas.length, 'já estava', 'já estavam')} nela.`}
      </Dito>
      {faltamColunas.length > 0 && (
        <Aviso gravidade="impede">A planilha não tem a coluna de: {entreAspas(faltamColunas)}.</Aviso>
      )}
      {aviso && <Aviso>{aviso}</Aviso>}
      {colunasIgnoradas.length > 0 && (
        <Aviso gravidade="info">Colunas que não entram aqui: {entreAspas(colunasIgnoradas)}.</Aviso>
      )}
      {erros.length > 0 && (
        <DataTable
          columns={COLUNAS_DOS_ERROS}
          data={erros}
          getRowId={({ linha, campo = '' }) => `${linha}-${campo}`}
          pageSize={20}
          cartao={({ linha, coluna, mensagem }) => (
            <p className="text-sm">
              <span className="text-slate-600 tabular-nums">Linha {linha}</span>
              {coluna && ` · ${coluna}`}: {mensagem}
            </p>
          )}
        />
      )}
    </div>
  )
}

export function JanelaDaPlanilha({ pergunta, existentes, escolhas, aoImportar, aoFechar }: Props) {
  const avisar = useToast()
  const [lendo, setLendo] = useState(false)
  const [erro, setErro] = useState('')
  const [planilha, setPlanilha] = useState<Planilha | null>(null)
  // Derived rather than stored, so the check is redone if the question, the existing items or the
  // choices change while the window is open. It is null until a file has been read. The id
  // generator is created inside, so each run starts again from the current items.
  const lidas = useMemo(
    () =>
      planilha &&
      importarLinhasDaLista(pergunta, planilha.cabecalhos, planilha.linhas, {
        existentes,
        ...escolhas,
        novoId: idsDasLinhas(existentes),
      }),
    [pergunta, planilha, existentes, escolhas],
  )

  async function ler(arquivo: File) {
    setLendo(true)
    // Clears the message of the previous attempt, so an old failure does not stay beside a new
    // reading.
    setErro('')
    try {
      // The first row becomes the headers. The default covers a file with no rows at all, which
      // then falls into the same message as a file that has only headers.
      const [cabecalhos = [], ...linhas] = (await lerPlanilha(arquivo)).linhas
      // planilha is set only when there is at least one data row, so the check step never opens on
      // an empty sheet.
      if (linhas.length) setPlanilha({ arquivo: arquivo.name, cabecalhos, linhas })
      else setErro('A planilha não tem nenhuma linha de dados.')
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'ler a planilha'))
    } finally {
      // Runs on success and on failure alike; without it a file that cannot be read would leave
      // the chooser in its loading state.
      setLendo(false)
    }
  }
  // The model is a single row with the labels of all the fields, in the order of the question. A
  // failure goes to a toast and not to erro, which is kept for the chosen file.
  const baixarModelo = () =>
    baixarPlanilha([pergunta.campos.map(({ rotulo }) => rotulo)], pergunta.titulo).catch(falha =>
      avisar(mensagemDeErro(falha, 'baixar o modelo'), 'error'),
    )

  // Zero both before a file is read and when no row passed; in the second case the confirm button
  // is shown but disabled.
  const quantas = lidas?.boas.length ?? 0
  return (
    <Janela
      open
      size="lg"
      title="Importar planilha"
      subtitulo={planilha?.arquivo ?? pergunta.titulo}
      aoFechar={aoFechar}
      footer={
        <>
          <BotaoCancelar />
          {planilha && (
            <>
              <Botao variante="secundario" onClick={() => setPlanilha(null)}>
                Escolher outra
              </Botao>
              <Botao disabled={!quantas} onClick={() => aoImportar(lidas?.boas ?? [])}>
                Pôr {quantidadeComNome(quantas, 'linha', 'linhas')} na lista
              </Botao>
            </>
          )}
        </>
      }
    >
      {lidas && planilha ? (
        <Conferencia lidas={lidas} aviso={avisoDasDatas(pergunta, planilha)} />
      ) : (
        <div className="flex flex-col gap-3">
          {erro && (
            <Aviso gravidade="impede" papel="alert">
              {erro}
            </Aviso>
          )}
          <AreaDaPlanilha rotulo={`Planilha: ${pergunta.titulo}`} lendo={lendo} aoEscolher={ler} />
          <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 text-sm text-slate-600">
            <p className="min-w-0 flex-1 basis-72">
              Uma linha para cada item, com os nomes das colunas na primeira. Você confere antes de entrar.
            </p>
            <Botao variante="secundario" icone={<Download aria-hidden size={16} />} onClick={baixarModelo}>
              Baixar modelo
            </Botao>
          </div>
        </div>
      )}
    </Janela>
  )
}
