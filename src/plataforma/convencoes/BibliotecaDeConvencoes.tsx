/*
 * Shows the searchable table of conventions, the warning cards for those that need attention, and
 * the window where one is filled in. Four paths lead to that window: a PDF that was read, a blank
 * form, a new validity and a correction. Each builds a `FormularioDaConvencao` and hands it to
 * `abrir`, which keeps it in `aberta`; the window is mounted while that state is not null. Nothing
 * is written to the database here: the window gets the form and the full list, does the saving
 * itself and reports back through `aoFechar`.
 */
import { useRef, useState } from 'react'
import { categoriaValida, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { linhasDoArquivoPdf } from '@/data/pdf/leitor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { type ConvencaoEmAtencao, convencoesEmAtencao } from './convencoesEmAtencao'
import { type FormularioDaConvencao, formularioDaConvencao, formularioVazio } from './formulario'
import { JanelaDaConvencao } from './JanelaDaConvencao'
import { lerExtrato, NAO_E_EXTRATO } from './lerExtrato'

/**
 * Keyed by the situation type, so a new situation does not compile until it has a title here. The
 * functions share one signature, although the pending one ignores the days.
 */
const TITULOS: Record<ConvencaoEmAtencao['situacao'], (dias: number) => string> = {
  'economico-pendente': () => 'piso provisório — o econômico não foi negociado',
  // The count is negative once the date has passed, hence `Math.abs`: -2 reads "vencida há 2
  // dias".
  vencida: dias => `vencida há ${Math.abs(dias)} dias`,
  chegando: dias => `vence em ${dias} dias`,
}

/**
 * A deadline still ahead gets the milder `atencao`; an expired convention and one with pending
 * economic clauses both get `impede`. The pending case also has its own sentence without a date,
 * because there the convention is in force and it is the wage floor that is out of date.
 */
function CartaoDeAtencao({ atencao, acrescentar }: { atencao: ConvencaoEmAtencao; acrescentar: () => void }) {
  const { convencao, situacao, diasAte, dataBase } = atencao
  return (
    <Aviso
      gravidade={situacao === 'chegando' ? 'atencao' : 'impede'}
      acoes={
        <>
          <Botao variante="escritorio" onClick={acrescentar}>
            Acrescentar a vigência nova
          </Botao>
          {convencao.fonteUrl && (
            <BotaoDeLink variante="escritorio" href={convencao.fonteUrl}>
              abrir a convenção publicada
            </BotaoDeLink>
          )}
        </>
      }
    >
      <p className="font-medium">{TITULOS[situacao](diasAte)}</p>
      <p>
        <b>{convencao.nome}</b> ({convencao.uf})
        {situacao === 'economico-pendente'
          ? ' — a convenção está vigente, mas o piso dela é o do ano passado. A folha está saindo com ele.'
          : ` — o piso vale até ${diaBr(dataBase)}.`}
      </p>
    </Aviso>
  )
}

/**
 * A category outside the known ones is shown as it was stored instead of as `undefined`, and a
 * missing one becomes empty text, so the search and the table can call this on any record.
 */
const categoriaEmTexto = (categoria = '') => (categoriaValida(categoria) ? NOMES_DAS_CATEGORIAS[categoria] : categoria)

/** As convenções que valem para todos os clientes. */
export function BibliotecaDeConvencoes() {
  const { convencoes, carregando, erro } = useConvencoes()
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  // The form and the file it was read from travel together, so a PDF cannot end up beside another
  // convention's form. Setting null unmounts the window. That matters because the window copies
  // `inicial` into its own state on mount and would not pick up a different form while it stayed
  // mounted.
  const [aberta, setAberta] = useState<{ inicial: FormularioDaConvencao; pdf: File | null } | null>(null)
  const [lendo, setLendo] = useState(false)
  const seletor = useRef<HTMLInputElement>(null)
  const notify = useToast()

  // The file defaults to null: the blank form, the new validity and the correction all open
  // without one, and reading an extract is the path that passes it.
  const abrir = (inicial: FormularioDaConvencao, pdf: File | null = null) => setAberta({ inicial, pdf })
  // Turns the chosen PDF into lines of text, the lines into a form, and opens the window with
  // both. Nothing is saved at this point; the person still checks the values and confirms in the
  // window.
  async function lerExtratoDoMediador(pdf: File) {
    setLendo(true)
    try {
      const form = lerExtrato((await linhasDoArquivoPdf(pdf)).map(({ texto }) => texto))
      // A null form means that the lines were not recognised as an extract. The window stays
      // closed, and `finally` still runs after this return.
      if (!form) return notify(NAO_E_EXTRATO, 'error')
      abrir(form, pdf)
      notify(`Li ${form.tabelaDeFuncoes.length} função(ões) do PDF. Confira e salve.`)
    } catch (falha) {
      // Anything can be thrown, so the cast allows for null, and `||` also replaces an empty
      // message with a generic word.
      notify(`Não consegui ler o PDF: ${(falha as Error | null)?.message || 'erro'}`, 'error')
    } finally {
      // Runs on success, on an unrecognised file and on failure alike. Without it the button would
      // stay disabled with "Lendo o PDF…" after the first problem.
      setLendo(false)
    }
  }

  // This early return has to stay below the hooks, which React needs to see in the same order on
  // each render.
  if (carregando) return <Esqueleto linhas={5} altura="h-12" />
  // Besides the name, the search text covers state, category label, workers' union and
  // municipalities, so typing a town finds the conventions that list it. `municipios` may be
  // absent in a record, hence the empty default before the spread.
  const achadas = buscarEOrdenar(convencoes, busca, ({ nome }) => nome, {
    extraDe: ({ uf, categoria, sindicatoLaboral, municipios = [] }) =>
      [uf, categoriaEmTexto(categoria), sindicatoLaboral, ...municipios].join(' '),
  })
  // The cards are computed from `convencoes`, not from `achadas`, so typing in the search box does
  // not hide a warning. A loading error is shown above the table without replacing it.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Botao disabled={lendo} onClick={() => seletor.current?.click()}>
          {lendo ? 'Lendo o PDF…' : 'Ler o extrato do Mediador'}
        </Botao>
        <SeletorDeArquivo
          ref={seletor}
          accept="application/pdf"
          aria-label="Extrato do Mediador"
          aoEscolher={([pdf]) => void lerExtratoDoMediador(pdf)}
        />
        <Botao variante="secundario" onClick={() => abrir(formularioVazio())}>
          Digitar uma convenção
        </Botao>
      </div>
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      {convencoesEmAtencao(convencoes, hoje()).map(atencao => (
        <CartaoDeAtencao
          key={atencao.convencao.id}
          atencao={atencao}
          acrescentar={() => abrir(formularioDaConvencao(atencao.convencao, true))}
        />
      ))}
      <CaixaDeBusca
        valor={busca}
        aoMudar={texto => filtrar({ busca: texto })}
        placeholder="Buscar convenção…"
        className="max-w-md"
      />
      <DataTable<ConvencaoDaBiblioteca>
        noEndereco
        data={achadas}
        getRowId={({ id }) => id}
        aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
        emptyMessage={
          busca ? 'Nenhuma convenção com esse nome.' : 'Nenhuma convenção ainda: leia o extrato da primeira.'
        }
        columns={[
          {
            key: 'nome',
            header: 'Convenção',
            accessor: ({ nome }) => nome,
            render: ({ nome, uf, categoria }) => (
              <>
                <span className="font-medium text-slate-900">{nome}</span>
                <span className="block text-xs text-slate-600">
                  {uf} · {categoriaEmTexto(categoria)}
                </span>
              </>
            ),
          },
          {
            key: 'vigencia',
            header: 'Vigência',
            // The accessor gives the raw start date and `render` the readable period. Stored dates
            // are year-month-day text, whose alphabetical order is also the order in time.
            accessor: ({ vigenteDe }) => vigenteDe,
            render: ({ vigenteDe, vigenteAte }) =>
              vigenteAte ? `${diaBr(vigenteDe)} a ${diaBr(vigenteAte)}` : `desde ${diaBr(vigenteDe)}`,
          },
          {
            key: 'acoes',
            header: '',
            // Both buttons open the same window; the flag decides what it will do. With true the
            // form has an empty id, blank start date and no registration, and becomes a new
            // record; with false it keeps the id and corrects the existing one.
            render: convencao => (
              <span className="flex flex-wrap justify-end gap-2">
                {convencao.arquivoUrl && (
                  <BotaoDeLink variante="escritorio" href={convencao.arquivoUrl}>
                    PDF
                  </BotaoDeLink>
                )}
                <Botao variante="escritorio" onClick={() => abrir(formularioDaConvencao(convencao, true))}>
                  Nova vigência
                </Botao>
                <Botao variante="escritorio" onClick={() => abrir(formularioDaConvencao(convencao, false))}>
                  Corrigir
                </Botao>
              </span>
            ),
          },
        ]}
      />
      {aberta && (
        <JanelaDaConvencao
          inicial={aberta.inicial}
          convencoes={convencoes}
          pdfDoExtrato={aberta.pdf}
          aoFechar={() => setAberta(null)}
        />
      )}
    </>
  )
}
