/*
 * Shows the punches of a period with filters, totals, exceptions and exports. The typed period
 * becomes the period in force only when it is valid; that period and the filters feed
 * useAuditoria, whose records and punches are bundled into one audit object. The tables, the
 * totals and the exports all read that object, so they work from the same data. Until it exists,
 * the page shows an error, a skeleton or, for a heavy period, a button that reads everything.
 */
import { Download } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { limitesDe } from '@/sessao/permissoes/limites'
import { CascoComAbas } from '../../CascoComAbas'
import type { Ponto } from '../../tipos'
import { ComprovanteDaMarcacao } from './ComprovanteDaMarcacao'
import {
  type Auditoria,
  type Exportacao,
  exportarAfd,
  exportarMarcacoes,
  exportarResumoDeHoras,
  marcacoesListadas,
  SO_ALGUNS_POSTOS,
} from './exportacoes'
import { FiltrosDasMarcacoes } from './FiltrosDasMarcacoes'
import { classeDoSelo, SEM_FILTROS } from './marcacoes'
import { QuadroDeExcecoes } from './QuadroDeExcecoes'
import { TabelaDeJornadas } from './TabelaDeJornadas'
import { TabelaDeMarcacoes } from './TabelaDeMarcacoes'
import { useAuditoria } from './useAuditoria'

const VISTAS = { marcacoes: 'Marcações', jornadas: 'Jornadas' }
type Vista = keyof typeof VISTAS

/** O navegador descarta os arquivos que chegam em rajada. */
const ENTRE_ARQUIVOS_MS = 200

/**
 * The buttons stay disabled while there is no audit object, and that is what allows the non-null
 * assertion inside entregar. A new way to call entregar must keep that condition.
 */
function Exportar({ auditoria, semDocumentos }: { auditoria: Auditoria | null; semDocumentos: boolean }) {
  const notificar = useToast()
  // Downloads come first and the notices after them. A refusal arrives as an empty file list, so
  // the first loop does nothing and only its message is shown.
  async function entregar(exportar: (auditoria: Auditoria) => Exportacao) {
    const { arquivos, avisos } = exportar(auditoria!)
    for (const [i, { conteudo, nome, tipo }] of arquivos.entries()) {
      // Index 0 is falsy, so the first file goes out at once and each later one waits: three files
      // take two pauses, 400 ms in all.
      if (i) await new Promise(seguir => setTimeout(seguir, ENTRE_ARQUIVOS_MS))
      baixarArquivoDeTexto(conteudo, nome, tipo)
    }
    for (const aviso of avisos) notificar(...aviso)
  }
  // Builds the props shared by the three buttons. The AFD button spreads its own disabled and
  // title after these, so lack of access to documents wins even when the audit is ready.
  const botao = (exportar: (auditoria: Auditoria) => Exportacao) => ({
    icone: <Download aria-hidden size={16} />,
    disabled: !auditoria,
    onClick: () => void entregar(exportar),
  })
  return (
    <OutrasAcoes>
      <Botao variante="secundario" {...botao(exportarMarcacoes)}>
        Marcações (CSV)
      </Botao>
      <Botao variante="secundario" {...botao(exportarResumoDeHoras)}>
        Resumo de horas
      </Botao>
      <Botao
        {...botao(exportarAfd)}
        {...(semDocumentos && { disabled: true, title: 'O AFD leva o PIS de cada pessoa, que o seu acesso não lê.' })}
      >
        Baixar AFD
      </Botao>
    </OutrasAcoes>
  )
}

/**
 * Counts the punches it is given, while people are counted once each through a set of ids. A total
 * of zero outside the place leaves the tone undefined, so the red appears only when there is
 * something to look at.
 */
function Totais({ marcacoes }: { marcacoes: readonly Ponto[] }) {
  const fora = marcacoes.filter(ponto => classeDoSelo(ponto) === 'fora').length
  return (
    <Indicadores
      itens={[
        { rotulo: 'Marcações', valor: marcacoes.length.toLocaleString('pt-BR') },
        { rotulo: 'Pessoas', valor: new Set(marcacoes.map(({ funcionarioId }) => funcionarioId)).size },
        {
          rotulo: 'Pelo rosto',
          valor: marcacoes.filter(({ metodo }) => metodo === 'facial').length.toLocaleString('pt-BR'),
        },
        { rotulo: 'Fora do local', valor: fora, tom: fora ? 'grave' : undefined },
      ]}
    />
  )
}

/**
 * The totals come from the filtered punches in both views, so switching to the workdays does not
 * change them, even though that table may show punches the filter would leave out.
 */
function Listas({ auditoria, vista }: { auditoria: Auditoria; vista: Vista }) {
  // Held here and not in the tables because either of them can open the receipt, and only one is
  // shown at a time.
  const [aberta, abrir] = useState<Ponto | null>(null)
  const marcacoes = useMemo(() => marcacoesListadas(auditoria), [auditoria])
  const { cadastros, filtros } = auditoria
  return (
    <>
      <AntesDaLista>
        <Totais marcacoes={marcacoes} />
      </AntesDaLista>
      {vista === 'marcacoes' ? (
        <TabelaDeMarcacoes marcacoes={marcacoes} cadastros={cadastros} filtros={filtros} aoAbrir={abrir} />
      ) : (
        <TabelaDeJornadas auditoria={auditoria} aoAbrir={abrir} />
      )}
      {aberta && <ComprovanteDaMarcacao ponto={aberta} cadastros={cadastros} aoFechar={() => abrir(null)} />}
    </>
  )
}

export function PontoAuditoriaPage() {
  // Starts at the first day of the current month and ends today: on 2026-03-10 the slice gives
  // "2026-03", hence 2026-03-01 to 2026-03-10.
  const [digitado, mudarPeriodo] = useFiltrosDaTela<Periodo>({ de: `${hoje().slice(0, 7)}-01`, ate: hoje() })
  const [periodo, setPeriodo] = useState(digitado)
  // State is set during render, so React renders again before drawing the children with the older
  // period. The comparison is by reference: the hook must return the same object while nothing
  // changes, or this would loop. An invalid period is not copied, and the last valid one stays in
  // force.
  if (digitado !== periodo && periodoValido(digitado)) setPeriodo(digitado)
  const [escolhidos, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const [vista, setVista] = useVistaDaTela('ver', VISTAS)
  const { empresaSelecionada } = useEmpresa()
  // With no company chosen in the filter, the one selected for the session applies. Clearing the
  // filters therefore goes back to that company, not necessarily to all of them.
  const filtros = useMemo(
    () => ({ ...escolhidos, empresa: escolhidos.empresa || empresaSelecionada }),
    [escolhidos, empresaSelecionada],
  )
  const { quadro, semDocumentos, cadastros, excecoes, lidas, pesada, falha } = useAuditoria(periodo, filtros)
  const { ator } = useAuth()
  const soAlgunsPostos = !veOndeTodosTrabalham()
  // Goes with the audit so that the AFD export can say what the reader's access hides. The posts
  // flag also puts the notice above the lists.
  const limites = useMemo(
    () => ({ empresas: !!ator && limitesDe(ator).empresas.length > 0, postos: soAlgunsPostos }),
    [ator, soAlgunsPostos],
  )
  // An empty array is truthy, so a period without punches still produces an audit and reaches the
  // table's empty message. Only a null reading holds it back.
  const auditoria = useMemo(
    () => cadastros && lidas && { periodo, filtros, cadastros, lidas, limites },
    [periodo, filtros, cadastros, lidas, limites],
  )

  // The order of the tests matters: a failure hides data that may already be there, and ready data
  // wins over the heavy-period question. That question appears only after the count is known;
  // before it, the skeleton stands in.
  function conteudo() {
    if (falha) return <ErroComTentar mensagem={falha} />
    if (auditoria) return <Listas auditoria={auditoria} vista={vista} />
    if (!pesada) return <Esqueleto linhas={7} altura="h-12" />
    return (
      <Painel>
        <Vazio
          titulo={`São ${pesada.total.toLocaleString('pt-BR')} marcações neste período`}
          dica="Escolha um dia, um posto ou uma pessoa. Para o AFD do período inteiro, leia todas: pode demorar."
          acao={
            <Botao variante="secundario" onClick={pesada.ler}>
              Ler todas
            </Botao>
          }
        />
      </Painel>
    )
  }

  // The exports receive null while the typed period differs from the one in force. Otherwise, with
  // an unfinished date in the fields, a file of the earlier period could be downloaded under the
  // new dates on screen.
  return (
    <Pagina>
      <CascoComAbas
        descricao="Cada marcação, com a prova de como e onde foi feita."
        acoes={<Exportar auditoria={digitado === periodo ? auditoria : null} semDocumentos={semDocumentos} />}
      >
        <div className="flex flex-wrap items-start justify-between gap-3">
          <PeriodoRapido valor={digitado} aoMudar={mudarPeriodo} />
          <Segmentos rotulo="Ver por" valor={vista} opcoes={VISTAS} aoMudar={setVista} />
        </div>
        {quadro && <FiltrosDasMarcacoes valor={filtros} aoMudar={filtrar} quadro={quadro} lidas={lidas} />}
        {limites.postos && <Aviso gravidade="info">{SO_ALGUNS_POSTOS}</Aviso>}
        <AntesDaLista titulo="O que conferir">
          <QuadroDeExcecoes excecoes={excecoes} />
        </AntesDaLista>
        {conteudo()}
      </CascoComAbas>
    </Pagina>
  )
}
