/*
 * Shows the payroll closing of one month, for one company or for the group. The address gives the
 * month, and the company comes from the selection or from being the only one in the month. From
 * there a single read of the month feeds the summary, the tabs, the printed paper and the
 * cancelling window. With several companies and none chosen, the group table takes the place of
 * the tabs, and opening a row writes the company into the address.
 */
import { onde } from '@nuvem/cliente/banco'
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { useCollection } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { rotuloDaCompetencia } from '@/ponto/folhaManual/periodo'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EmpresaDoEndereco } from '@/shell/empresa/EmpresaDoEndereco'
import { fechaAFolha } from '../../direitos'
import { enderecoDaPreFolha } from '../../enderecoDaPreFolha'
import { noMes } from '../../enderecoDoMes'
import { type CabecalhoDaFolha, pessoasDaFolha } from '../../folhaFechada'
import { avisoDaEmpresaSemCnpj, empresasNaFolhaDoMes, resumoDaFolhaDoGrupo, temCnpj } from '../folhaDoGrupo'
import { CancelarFechamento } from './CancelarFechamento'
import { DozeMeses } from './DozeMeses'
import { FolhaDoGrupo } from './FolhaDoGrupo'
import { Governo } from './Governo'
import { HistoricoDoMes } from './HistoricoDoMes'
import { LinhasFechadas } from './LinhasFechadas'
import { PainelDoDecimo } from './PainelDoDecimo'
import { papelDoResumo } from './papelDoResumo'
import { type FechamentoDoMes, useFechamentoDoMes } from './useFechamentoDoMes'

/**
 * The keys are the values compared in the tabs below, and the texts are what the selector shows: a
 * renamed key must change in both places.
 */
const ABAS = { folha: 'Folha', governo: 'Governo', historico: 'Histórico', decimo: '13º' }

/**
 * The notes are independent of each other: a payroll closed early, with caveats and later reopened
 * shows all three. The figures come from the closing record, so they do not follow later changes
 * in the register or the punches.
 */
function ResumoDoFechamento({ fechamento }: { fechamento: CabecalhoDaFolha }) {
  const { fechadaEm, fechadaPor, reabertaEm, reabertaPor, antecipada, apuradoAte, ressalvas } = fechamento
  return (
    <>
      {reabertaEm && (
        <Aviso>
          Reaberta por {reabertaPor} em {dataHoraBr(reabertaEm)}: “{fechamento.reaberturaMotivo}”. Os números abaixo são
          os que foram pagos; os de agora estão na Pré-folha.
        </Aviso>
      )}
      <Indicadores
        itens={[
          { rotulo: 'Fechada em', valor: diaBr(fechadaEm), apoio: `por ${fechadaPor}` },
          { rotulo: 'Pagamento', valor: diaBr(fechamento.pagamentoEm) || 'sem dia' },
          { rotulo: 'Pessoas', valor: pessoasDaFolha(fechamento) ?? 0 },
          { rotulo: 'Líquido', valor: formatarCentavos(fechamento.totalLiquidoCentavos) },
          { rotulo: 'Custo total', valor: formatarCentavos(fechamento.totalCustoCentavos) },
        ]}
      />
      {antecipada && (
        <Aviso gravidade="info">
          Fechada antes do fim do período por {antecipada.por}, apurada até {diaBr(apuradoAte)}: “{antecipada.motivo}”.
        </Aviso>
      )}
      {ressalvas.length > 0 && (
        <Aviso gravidade="info">Fechada com ressalvas: {ressalvas.map(({ texto }) => texto).join(' · ')}</Aviso>
      )}
    </>
  )
}

/**
 * Expects the month to be already read. Called earlier, the lack of a closing would be announced
 * as a payroll not closed yet.
 */
function Folha({ mes: { competencia, empresa, fechamento, folha } }: { mes: FechamentoDoMes }) {
  if (folha) return <LinhasFechadas folha={folha} />
  // The header says there is a closing, but its lines have not arrived: keep waiting instead of
  // showing the empty notice.
  if (fechamento) return <Esqueleto linhas={8} altura="h-10" />
  return (
    <Painel>
      <Vazio
        titulo={`A folha de ${rotuloDaCompetencia(competencia)} ainda não foi fechada`}
        dica="Confira e feche o mês na Pré-folha: aqui ficam os valores congelados."
        acao={<LinkDeRota to={enderecoDaPreFolha(competencia, empresa?.id)}>Abrir a Pré-folha</LinkDeRota>}
      />
    </Painel>
  )
}

/**
 * Each tab waits only for what it uses: the payroll and the history for the month, the government
 * tab also for the eSocial, and the 13th salary tab for neither of them here.
 */
function MesDaEmpresa({ mes, abrirMes }: { mes: FechamentoDoMes; abrirMes: (competencia: Mes) => void }) {
  const { ator } = useAuth()
  const avisar = useToast()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  const [cancelando, setCancelando] = useState(false)
  const { fechamento } = mes
  // Printing waits for both reads and for the estimate too, so the paper does not come out with
  // figures still missing.
  const lendo = mes.carregando || mes.lendoOEsocial

  // abrirPapel answers with a text when it could not open the paper; with nothing returned, there
  // is nothing to warn about.
  function imprimir() {
    const problema = abrirPapel(papelDoResumo(mes), 'o resumo do fechamento')
    if (problema) avisar(problema, 'error')
  }

  // Cancelling is offered only for a closing not yet reopened and to someone entitled to close.
  // The button also waits for the eSocial read, because the window counts the accepted events:
  // opened too soon, it could say there is nothing to rectify. The window itself needs the
  // closing, from which it takes the id.
  return (
    <>
      {fechamento && <ResumoDoFechamento fechamento={fechamento} />}
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Segmentos rotulo="O que ver" valor={aba} opcoes={ABAS} aoMudar={setAba} />
        <div className="flex flex-wrap gap-2">
          <Botao
            variante="secundario"
            icone={<Printer aria-hidden size={16} />}
            disabled={mes.estimando || lendo}
            onClick={imprimir}
          >
            Imprimir o resumo
          </Botao>
          {fechamento && !fechamento.reabertaEm && ator && fechaAFolha(ator) && (
            <Botao variante="secundario" disabled={mes.lendoOEsocial} onClick={() => setCancelando(true)}>
              Cancelar o fechamento
            </Botao>
          )}
        </div>
      </div>
      {aba === 'folha' && (mes.carregando ? <Esqueleto linhas={8} altura="h-10" /> : <Folha mes={mes} />)}
      {aba === 'governo' && (lendo ? <Esqueleto linhas={9} altura="h-10" /> : <Governo mes={mes} />)}
      {aba === 'decimo' && <PainelDoDecimo mes={mes} />}
      {aba === 'historico' && (
        <div className="grid items-start gap-4 xl:grid-cols-[18rem_1fr]">
          {mes.carregando ? <Esqueleto linhas={4} /> : <HistoricoDoMes fechamento={fechamento} />}
          <DozeMeses mes={mes} aoAbrir={abrirMes} />
        </div>
      )}
      {cancelando && fechamento && (
        <CancelarFechamento mes={mes} id={fechamento.id} aoFechar={() => setCancelando(false)} />
      )}
    </>
  )
}

function Fechamento() {
  const [busca, setBusca] = useParametrosDaUrl()
  const hoje = useHoje()
  const pedido = busca.get('mes')
  // A missing or malformed month falls back to the one before today's: on 2026-06-03, the slice
  // gives 2026-06 and the page opens 2026-05.
  const competencia = ehMes(pedido) ? pedido : mesAnterior(hoje.slice(0, 7))
  // Replaces the address instead of stacking a new one, so going through months with the arrows
  // does not fill the Back button.
  const abrirMes = (mes: Mes) => setBusca(noMes(mes), { replace: true })
  const { empresaSelecionada } = useEmpresa()
  const empresas = useCollection('empresas')
  // Closings of every company in the month, not just the chosen one: they help decide who belongs
  // to the month and feed the group summary.
  const fechadas = useCollection('folhas_fechadas', onde('competencia', '==', competencia))
  const doMes = empresasNaFolhaDoMes(empresas.data, fechadas.data, competencia)
  // The selected company is looked up among all of them, so it opens even if it is not part of
  // this month. Without a selection, a lone company in the month opens by itself; with two or
  // more, none is picked.
  const empresa = empresas.data.find(({ id }) => id === empresaSelecionada) ?? (doMes.length === 1 ? doMes[0]! : null)
  // Called even with no company, since a hook cannot sit behind a condition; null is therefore a
  // valid value for it.
  const mes = useFechamentoDoMes(competencia, empresa)
  // With no company at all in the month this is false, and the single-company view appears without
  // a company.
  const doGrupo = !empresa && doMes.length > 1
  const erro = empresas.erro ?? fechadas.erro ?? mes.erro

  function conteudo() {
    // Comes before the loading test, so a read that failed is not hidden behind a skeleton while
    // another is still going.
    if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o fechamento')} />
    // The month's own loading holds back only the group. For a single company the tabs are drawn
    // at once and each one shows its own skeleton.
    if (empresas.carregando || fechadas.carregando || (doGrupo && mes.carregando))
      return <Esqueleto linhas={6} altura="h-12" />
    if (!doGrupo) return <MesDaEmpresa mes={mes} abrirMes={abrirMes} />
    // Worked out only here, after both collections have arrived; a partial list would give totals
    // that are too low.
    const resumo = resumoDaFolhaDoGrupo({ empresas: empresas.data, fechadas: fechadas.data, competencia })
    return <FolhaDoGrupo resumo={resumo} aoAbrir={empresaId => setBusca(comParametros({ empresa: empresaId }))} />
  }

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Fechamento da folha"
        subtitulo={doGrupo ? 'A folha é por CNPJ: abra uma empresa para ver o mês dela.' : empresa?.nome}
        acoes={<CampoMes setas valor={competencia} aoMudar={abrirMes} />}
      />
      {empresa && !temCnpj(empresa) && <Aviso>{avisoDaEmpresaSemCnpj(empresa, empresas.data)}</Aviso>}
      {conteudo()}
    </Pagina>
  )
}

export const FechamentoDaFolhaPage = () => (
  <EmpresaDoEndereco>
    <Fechamento />
  </EmpresaDoEndereco>
)
