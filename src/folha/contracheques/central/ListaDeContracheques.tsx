/*
 * Lists a period's payslips with filters, delivery totals, and actions to export, print and
 * publish. Rows pass through `useFiltros`, and the visible ones feed the table, while the marked
 * ones among them narrow what is printed or published. Publishing has two stages: `preparar`
 * builds a plan, then `JanelaDoPlano` takes it over. The windows are driven by local state here,
 * and closing one resets its state.
 */
import { Printer, Send } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { exportarCsv } from '@/data/csv/csv'
import { useToast } from '@/data/ui/avisos/toasts'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDistintas, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { JanelaDoPlano, NADA_NOVO } from '../janelas/JanelaDaPublicacao'
import { modeloQueVale } from '../papel/configDeContracheques'
import { type PublicacaoPreparada, prepararPublicacaoDosContracheques } from '../publicarContracheques'
import { ENTREGAS, type LinhaDaCentral, linhasDoCsvDeContracheques, nomeDoCsv, type Periodo } from './entrega'
import { JanelaDeImpressao } from './JanelaDeImpressao'
import { JanelaDoContracheque } from './JanelaDoContracheque'
import { TabelaDoMes } from './TabelaDoMes'
import { TIPOS_DA_CENTRAL } from './tiposDaCentral'
import type { PropsDaAba } from './useCadastros'

/**
 * An empty string means the filter is off. This object also gives `campo` its valid names and is
 * the value restored by the clear button.
 */
const SEM_FILTRO = { busca: '', empresa: '', posto: '', entrega: '' }

function useFiltros(linhas: readonly LinhaDaCentral[]) {
  const [filtro, setFiltro] = useFiltrosDaTela(SEM_FILTRO)
  // Builds the value and setter pair that each control spreads into its props; only the named
  // filter is passed to `setFiltro`.
  const campo = (nome: keyof typeof SEM_FILTRO) => ({
    valor: filtro[nome],
    aoMudar: (valor: string) => setFiltro({ [nome]: valor }),
  })
  // Options come from all rows, not from the visible ones, so choosing a company does not shorten
  // the list of workplaces. One row can contribute several workplaces, which are told apart by id.
  const [empresas, postos] = useMemo(
    () => [
      opcoesDosValores(linhas, linha => linha.empresaNome),
      opcoesDistintas(
        linhas.flatMap(({ locais }) => locais),
        ({ id }) => id,
        (_, { nome }) => nome,
      ),
    ],
    [linhas],
  )
  // The filters add up: a row must pass all of them. For the workplace it is enough that one of
  // the row's `locais` matches, so someone with two workplaces appears under either.
  const visiveis = useMemo(() => {
    const { busca, empresa, posto, entrega } = filtro
    return linhas.filter(
      linha =>
        (!empresa || linha.empresaNome === empresa) &&
        (!posto || linha.locais.some(({ id }) => id === posto)) &&
        (!entrega || linha.entrega === entrega) &&
        textoCasa(busca, linha.doc.pessoa.nome, linha.doc.pessoa.matricula),
    )
  }, [linhas, filtro])
  // A function rather than an element, so the caller can place its own buttons in the bar while
  // the filter state stays inside this hook.
  const barra = (acoes: ReactNode) => (
    <FiltrosDaLista
      acoes={acoes}
      busca={<CaixaDeBusca {...campo('busca')} placeholder="Nome ou matrícula" />}
      filtros={[
        { ...campo('empresa'), rotulo: 'Empresa', opcoes: empresas, todos: 'Todas' },
        { ...campo('posto'), rotulo: 'Local de trabalho', opcoes: postos },
        { ...campo('entrega'), rotulo: 'Entrega', opcoes: ENTREGAS, todos: 'Todas', ordenar: false },
      ]}
      mostrando={visiveis.length}
      total={linhas.length}
      nomeDoItem={['contracheque', 'contracheques']}
      aoLimpar={() => setFiltro(SEM_FILTRO)}
    />
  )
  return { visiveis, barra }
}

function Resumo({ linhas }: { linhas: readonly LinhaDaCentral[] }) {
  // Counts rows whose state is among those given. `Não fecham` is counted apart from delivery, so
  // a row can be in that figure and in another one too, and the five figures need not add up to
  // the number of rows.
  const em = (...entregas: LinhaDaCentral['entrega'][]) => linhas.filter(l => entregas.includes(l.entrega)).length
  return (
    <Indicadores
      itens={[
        { rotulo: 'Por publicar', valor: em('naoPublicado', 'desatualizado') },
        { rotulo: 'Ainda não abriram', valor: em('publicado') },
        { rotulo: 'Abriram, sem ciência', valor: em('aberto') },
        { rotulo: 'Deram ciência', valor: em('ciente') },
        { rotulo: 'Não fecham', valor: linhas.filter(({ naoFecha }) => naoFecha).length },
      ]}
    />
  )
}

interface Props extends PropsDaAba {
  linhas: readonly LinhaDaCentral[]
  periodo: Periodo
  quando: string
}

export function ListaDeContracheques({ linhas, periodo, quando, cadastros, ajustes, podeMexer }: Props) {
  const notify = useToast()
  const { visiveis, barra } = useFiltros(linhas)
  // Ids stay here even when a filter hides their rows, so marks come back when the filter is
  // cleared.
  const [marcadas, setMarcadas] = useState<ReadonlySet<string>>(new Set())
  // Holds the id and not the row, so the open window follows fresh data when `linhas` changes.
  const [aberta, setAberta] = useState<string | null>(null)
  const [imprimindo, setImprimindo] = useState(false)
  // Null means no publication under way, `'preparando'` keeps the Publicar button disabled while
  // the plan is built, and an object opens the plan window.
  const [plano, setPlano] = useState<PublicacaoPreparada | 'preparando' | null>(null)
  const selecao = visiveis.filter(({ id }) => marcadas.has(id))
  // With no visible mark, the actions apply to the whole visible list. Example: of 10 rows 3 are
  // marked; a filter that hides 2 of those leaves 1 target and the label "os marcados (1)", while
  // one that hides all 3 makes every visible row a target. The CSV export ignores marks and takes
  // `visiveis`.
  const alvo = selecao.length ? selecao : visiveis
  const quais = selecao.length ? ` os marcados (${selecao.length})` : ''
  const { rotulo, oQue } = TIPOS_DA_CENTRAL[periodo.tipo]
  // Resolved per row because the model depends on the company, and one print run can mix
  // companies.
  const modeloDe = ({ empresaId }: LinhaDaCentral) => modeloQueVale(ajustes, empresaId, periodo.tipo)
  // Searches `linhas`, not `visiveis`, so changing a filter does not close the open payslip. If
  // the row leaves the list, the window goes away.
  const emPrevia = linhas.find(({ id }) => id === aberta)

  // Toggles the id by building a new Set; changing the current one in place would keep the same
  // reference and React would skip the render.
  const marcar = (id: string) =>
    setMarcadas(new Set(marcadas.has(id) ? [...marcadas].filter(outra => outra !== id) : [...marcadas, id]))

  async function preparar() {
    setPlano('preparando')
    try {
      const preparado = await prepararPublicacaoDosContracheques(
        alvo.map(linha => ({ ...linha, documento: linha.doc })),
      )
      // The plan opens if there is something to publish, and also if nothing is publishable but
      // nothing was equal either. Only when all that was found is already equal does it give the
      // notice and clear the marks. The early return matters: falling through to the last line
      // would erase the plan just stored.
      if (preparado.publicar.length || !preparado.iguais) return setPlano(preparado)
      notify(NADA_NOVO)
      setMarcadas(new Set())
    } catch (erro) {
      // A failure leaves the marks in place, so the same selection can be tried again once `plano`
      // is back to null.
      notify(mensagemDeErro(erro, 'publicar'), 'error')
    }
    setPlano(null)
  }

  return (
    <>
      <AntesDaLista>
        <Resumo linhas={linhas} />
      </AntesDaLista>
      {barra(
        <>
          <OutrasAcoes>
            <BotaoDeExportar exportar={() => exportarCsv(linhasDoCsvDeContracheques(visiveis), nomeDoCsv(periodo))} />
            <Botao
              variante="secundario"
              icone={<Printer size={16} />}
              disabled={!alvo.length}
              onClick={() => setImprimindo(true)}
            >
              Imprimir{quais}
            </Botao>
          </OutrasAcoes>
          {podeMexer && (
            <Botao icone={<Send size={16} />} disabled={!alvo.length || !!plano} onClick={preparar}>
              Publicar{quais}
            </Botao>
          )}
        </>,
      )}
      <TabelaDoMes linhas={visiveis} marcadas={marcadas} aoMarcar={marcar} aoVer={setAberta} />
      {emPrevia && (
        <JanelaDoContracheque
          oQue={oQue}
          quando={quando}
          linha={emPrevia}
          modelo={modeloDe(emPrevia)}
          aoFechar={() => setAberta(null)}
        />
      )}
      {imprimindo && (
        <JanelaDeImpressao
          linhas={alvo}
          tipo={periodo.tipo}
          titulo={`${rotulo} de ${quando}`}
          modeloDe={modeloDe}
          aoFechar={() => setImprimindo(false)}
        />
      )}
      {plano && plano !== 'preparando' && (
        <JanelaDoPlano
          plano={plano}
          quando={quando}
          empresas={cadastros.empresas}
          aoPublicar={() => setMarcadas(new Set())}
          aoFechar={() => setPlano(null)}
        />
      )}
    </>
  )
}
