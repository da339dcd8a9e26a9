/*
 * Takes a person from a spreadsheet file to saved leads in a single window: choose the file, check
 * columns and rows, import, read the outcome. Reading the file fills `planilha` and a first guess
 * at `mapa`; a change to either runs the row check again, and its rows feed both the table and the
 * import button. The rows still marked "novo" go to `importarLeads`, whose results then take the
 * place of the check. No stage variable exists: what shows follows from `planilha`, `andamento`
 * and `resultado`.
 */
import { useMemo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { quantidadeComNome } from '@/data/calendario/textos'
import { AreaDaPlanilha } from '@/data/planilha/AreaDaPlanilha'
import { avisoDoMesAntesDoDia } from '@/data/planilha/mesAntesDoDia'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import type { Andamento } from '@/data/trabalho/emFatias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { LeiturasDoCrm } from '../useLeads'
import {
  CAMPOS_DA_IMPORTACAO,
  type CampoDaImportacao,
  casarColunas,
  lerPlanilhaDeLeads,
  type MapaDasColunas,
  type PlanilhaDeLeads,
} from './colunas'
import { conferirLinhasDaImportacao, type LinhaConferida } from './conferirLinhas'
import { importarLeads, type LinhaImportada } from './importarLeads'

/**
 * The check and the import share "duplicado" and "erro", so one table can show the rows of both
 * phases.
 */
type Estado = LinhaConferida['estado'] | LinhaImportada['estado']

/**
 * Being a Record over both unions, it stops compiling when either phase gains a state without a
 * label here.
 */
const ESTADOS: Record<Estado, { rotulo: string; tom: Tom }> = {
  novo: { rotulo: 'Entra', tom: 'ok' },
  importado: { rotulo: 'Entrou', tom: 'ok' },
  duplicado: { rotulo: 'Já existe', tom: 'atencao' },
  erro: { rotulo: 'Com erro', tom: 'grave' },
}

/**
 * Imported rows already have this shape; checked rows keep the name inside `lead`, so the window
 * lifts it out before passing them on.
 */
interface Linha {
  numero: number
  nome: string
  estado: Estado
  motivo?: string
}

const COLUNAS: readonly Coluna<Linha>[] = [
  { key: 'numero', header: 'Linha', align: 'right', accessor: ({ numero }) => numero },
  {
    key: 'nome',
    header: 'Empresa',
    cede: { peso: 1, minimoPx: 180 },
    // The name is blank in rows refused for lacking it, and those still need to be recognisable in
    // the list.
    render: ({ nome, motivo }) => <ComApoio apoio={[motivo]}>{nome || <i>sem nome</i>}</ComApoio>,
  },
  {
    key: 'estado',
    header: 'O que acontece',
    render: ({ estado }) => <Selo tom={ESTADOS[estado].tom}>{ESTADOS[estado].rotulo}</Selo>,
  },
]

/** O que pede atenção primeiro. */
const ORDEM: Record<Estado, number> = { erro: 0, duplicado: 1, novo: 2, importado: 2 }
/**
 * Sorts a copy, since the rows belong to the caller. The sort is stable, so ties keep the order of
 * the sheet: 2 novo, 3 erro, 5 duplicado, 6 novo come out as 3, 5, 2, 6.
 */
const TabelaDasLinhas = ({ linhas }: { linhas: readonly Linha[] }) => (
  <DataTable
    columns={COLUNAS}
    data={linhas.toSorted((a, b) => ORDEM[a.estado] - ORDEM[b.estado])}
    getRowId={({ numero }) => String(numero)}
    pageSize={20}
    cartao={({ numero, nome, estado, motivo }) => (
      <ComApoio apoio={[motivo]}>
        <p className="flex items-baseline justify-between gap-3 text-sm">
          <span>
            <span className="text-slate-600 tabular-nums">Linha {numero}</span> · {nome || <i>sem nome</i>}
          </span>
          <Selo tom={ESTADOS[estado].tom}>{ESTADOS[estado].rotulo}</Selo>
        </p>
      </ComApoio>
    )}
  />
)

interface PropsDasColunas {
  cabecalhos: readonly string[]
  mapa: MapaDasColunas
  aoMudar: (mapa: MapaDasColunas) => void
}

/**
 * Options carry the column's position as text, with '' for no column. The `??` matters because
 * position 0 is a valid choice. A column without a title is offered by its place: the third one
 * reads "Coluna 3".
 */
const EscolhaDasColunas = ({ cabecalhos, mapa, aoMudar }: PropsDasColunas) => (
  <details className="text-sm">
    <summary className="alvo flex cursor-pointer items-center font-medium text-marca-700">
      Conferir as colunas ({Object.keys(mapa).length} em uso)
    </summary>
    <GradeDoFormulario minimo="12rem" className="mt-2">
      {Object.entries(CAMPOS_DA_IMPORTACAO).map(([campo, rotulo]) => (
        <CampoForm key={campo} label={rotulo}>
          <Selecao
            value={String(mapa[campo as CampoDaImportacao] ?? '')}
            vazio="Nenhuma coluna"
            opcoes={cabecalhos.map((titulo, i) => ({ id: String(i), nome: titulo || `Coluna ${i + 1}` }))}
            aoEscolher={lugar => {
              // Takes the field out before deciding, so "Nenhuma coluna" removes its key. A key
              // left with undefined would still be counted in the "em uso" figure above.
              const { [campo as CampoDaImportacao]: _, ...outros } = mapa
              aoMudar(lugar === '' ? outros : { ...outros, [campo]: Number(lugar) })
            }}
          />
        </CampoForm>
      ))}
    </GradeDoFormulario>
  </details>
)

interface Props {
  crm: Pick<LeiturasDoCrm, 'abertas' | 'fechadas' | 'clientes' | 'erro' | 'erroDosClientes'>
  /**
   * Becomes the opening date, and the date of the first event, in the leads built from the sheet.
   */
  hoje: Dia
  aoFechar: () => void
}

export function JanelaDeImportarLeads({ crm, hoje, aoFechar }: Props) {
  const { ator } = useAuth()
  const [lendo, setLendo] = useState(false)
  const [erro, setErro] = useState('')
  // Stays null until a file with data rows has been read, and the file picker shows only while it
  // is null.
  const [planilha, setPlanilha] = useState<PlanilhaDeLeads | null>(null)
  const [mapa, setMapa] = useState<MapaDasColunas>({})
  // Not null only while saving; it then drives the progress bar, disables the footer buttons and
  // tells the window that it is busy.
  const [andamento, setAndamento] = useState<Andamento | null>(null)
  // Once set, the check leaves the screen, the footer offers "Ver os leads" and the window no
  // longer counts as having unsaved changes.
  const [resultado, setResultado] = useState<LinhaImportada[] | null>(null)
  // Até importar, vale o que vai chegando; depois, os leads que entram não mudam o destino dos que ainda esperam.
  const [aoImportar, setAoImportar] = useState<Props['crm'] | null>(null)
  // The five readings switch to the frozen copy together. If a lead just saved came back through
  // live readings, its own row would turn from "novo" to "duplicado" during the import.
  const { abertas, fechadas, clientes, erro: erroDosLeads, erroDosClientes } = aoImportar ?? crm
  // Sem saber o que já existe, toda linha passaria por nova.
  const semConferir = erroDosLeads ?? erroDosClientes

  // Progress updates render the window again but leave these dependencies alone, so the sheet is
  // not checked anew after each batch. The two lead lists are joined inside the callback because
  // an array built outside would be new on each render and defeat the memo.
  const conferidas = useMemo(
    () => conferirLinhasDaImportacao(planilha?.linhas ?? [], mapa, [...abertas, ...fechadas], clientes, hoje),
    [planilha, mapa, abertas, fechadas, clientes, hoje],
  )
  const novas = conferidas.filter(({ estado }) => estado === 'novo')
  // A column position, which may be 0; hence the comparison with undefined below instead of a
  // truth test.
  const doVencimento = mapa.vencimentoContratoAtual
  const avisoDasDatas =
    doVencimento !== undefined &&
    avisoDoMesAntesDoDia((planilha?.linhas ?? []).map(({ celulas }) => celulas[doVencimento]))

  // The early return for a sheet without data rows still passes through `finally`, so the reading
  // state ends there too. `planilha` remains null in that case, and the person can pick another
  // file.
  async function ler(arquivo: File) {
    setLendo(true)
    setErro('')
    try {
      const lida = await lerPlanilhaDeLeads(arquivo)
      if (!lida.linhas.length) return setErro('A planilha não tem nenhuma linha de dados.')
      setPlanilha(lida)
      setMapa(casarColunas(lida.cabecalhos))
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'ler a planilha'))
    } finally {
      setLendo(false)
    }
  }

  // Works on the `novas` of the render in which the button was pressed, so later renders change
  // neither the rows sent nor the total. Setting the progress to 0 before the wait disables the
  // button straight away.
  async function importar() {
    setAoImportar(crm)
    const total = novas.length
    // Without a signed-in user the name is empty, and `importarLeads` then leaves the leads with
    // no one in charge.
    const quem = { nome: ator?.nome ?? '', uid: ator?.uid ?? '' }
    setAndamento({ feitos: 0, total })
    setResultado(await importarLeads(novas, quem, feitos => setAndamento({ feitos, total })))
    setAndamento(null)
  }

  // Duplicates and errors make up the difference: 50 results with 47 imported announce 3 that did
  // not enter.
  const entraram = resultado?.filter(({ estado }) => estado === 'importado').length ?? 0
  return (
    <Janela
      open
      size="lg"
      title="Importar leads"
      subtitulo={planilha?.arquivo}
      alterada={!!planilha && !resultado}
      salvando={!!andamento}
      aoFechar={aoFechar}
      footer={
        resultado ? (
          <Botao onClick={aoFechar}>Ver os leads</Botao>
        ) : (
          <>
            <BotaoCancelar disabled={!!andamento} />
            {planilha && (
              <Botao disabled={!!andamento || !!semConferir || !novas.length} onClick={() => void importar()}>
                {andamento ? 'Importando…' : `Importar ${quantidadeComNome(novas.length, 'lead', 'leads')}`}
              </Botao>
            )}
          </>
        )
      }
    >
      <div className="flex flex-col gap-4">
        {erro && <ErroComTentar mensagem={erro} />}
        {semConferir && <ErroComTentar mensagem={mensagemDeErro(semConferir, 'conferir quem já está no CRM')} />}
        {!planilha && (
          <>
            <AreaDaPlanilha rotulo="Planilha de leads" lendo={lendo} aoEscolher={ler} />
            <p className="text-sm text-slate-600">
              Uma empresa por linha, com os nomes das colunas na primeira. Só o nome da empresa é obrigatório. Nada é
              gravado agora.
            </p>
          </>
        )}
        <BarraDeAndamento rotulo="Importando os leads" andamento={andamento} />
        {planilha && !resultado && (
          <>
            <Dito className="text-sm text-slate-700">
              {quantidadeComNome(novas.length, 'linha entra', 'linhas entram')} como lead;{' '}
              {quantidadeComNome(conferidas.length - novas.length, 'fica', 'ficam')} de fora.
            </Dito>
            {avisoDasDatas && <Aviso>{avisoDasDatas}</Aviso>}
            <EscolhaDasColunas cabecalhos={planilha.cabecalhos} mapa={mapa} aoMudar={setMapa} />
            <TabelaDasLinhas linhas={conferidas.map(({ lead, ...linha }) => ({ ...linha, nome: lead.nome }))} />
          </>
        )}
        {resultado && (
          <>
            <Dito className="text-sm text-slate-700">
              {quantidadeComNome(entraram, 'lead importado', 'leads importados')}, em seu nome.
              {resultado.length > entraram && ` ${resultado.length - entraram} não entraram: veja o motivo de cada um.`}
            </Dito>
            <TabelaDasLinhas linhas={resultado} />
          </>
        )}
      </div>
    </Janela>
  )
}
