/*
 * Lists the bills to pay, with filters, totals, marking, export and printing, and opens the form
 * for a new bill or for one named in a link. The filters drive useListaDeDespesas, and its result
 * feeds the table, the totals, the CSV and the print menu. The list also supplies the situation
 * from which the row actions are built. The outer component only sets the key that decides when
 * the screen starts over.
 */
import { Plus, ReceiptText } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { DobroDeBeneficios } from '@/beneficios/pagar/emDobro/DobroDeBeneficios'
import { useParametrosDP } from '@/cadastro/parametros'
import { useHoje } from '@/data/calendario/useHoje'
import { exportarCsv } from '@/data/csv/csv'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { comoContagem } from '@/data/ui/avisos/Dito'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { ColunasEscolhidas } from '@/data/ui/listas/ColunasEscolhidas'
import { useColunasEscolhidas } from '@/data/ui/listas/useColunasEscolhidas'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useChaveDoLink, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { EventosEmAberto } from '@/eventos/livros/EventosEmAberto'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { AvisoSemEmpresa } from '../AvisoSemEmpresa'
import { ehDoFinanceiro, lancaDespesas } from '../direitos'
import { ImportarPlanilha } from '../importar/ImportarPlanilha'
import { QuadroDasPrevistas } from '../recorrentes/QuadroDasPrevistas'
import { DespesasDeCampoPendentes } from '../reembolsar/DespesasDeCampoPendentes'
import { valorDoDestino } from './destinos'
import { FormularioDaDespesa } from './lancar/FormularioDaDespesa'
import { BarraDosMarcados } from './lista/BarraDosMarcados'
import { CategorizarPorTexto } from './lista/CategorizarPorTexto'
import { FiltrosDaTela } from './lista/FiltrosDaTela'
import { descreverFiltros } from './lista/filtros'
import { linhasDoCsv } from './lista/linhasDoCsv'
import { MenuDeImpressao } from './lista/MenuDeImpressao'
import { COLUNAS_OPCIONAIS, TabelaDeDespesas } from './lista/TabelaDeDespesas'
import { TotaisDasDespesas } from './lista/TotaisDasDespesas'
import { textoDasPartes } from './lista/totais'
import { useAcoesDaDespesa } from './lista/useAcoesDaDespesa'
import { useFiltrosDasDespesas } from './lista/useFiltrosDasDespesas'
import { useListaDeDespesas } from './lista/useListaDeDespesas'
import { useCadastrosDasDespesas } from './useCadastrosDasDespesas'

/**
 * One shared empty list, so the notice gets the same reference on each render instead of a new
 * array.
 */
const NADA: never[] = []

/** A conta que um link pediu: lê-se pelo id, porque pode ser de um mês que a lista não leu. */
function DespesaDoLink() {
  const [parametros, trocar] = useParametrosDaUrl()
  // Links may name the bill by either parameter; id wins when both are present.
  const id = parametros.get('id') ?? parametros.get('despesa')
  // A slash would turn the id into a path to something else, so null is asked for instead.
  const { data } = useDoc('despesas', id?.includes('/') ? null : id)
  // Fechada, sai do endereço: recarregar a página não a abre outra vez, e o mesmo link abre.
  const fechar = () => trocar(comParametros({ id: '', despesa: '' }), { replace: true })
  // The key gives another bill a fresh form, so nothing typed for the previous one carries over.
  return data && <FormularioDaDespesa key={data.id} despesa={data} aoFechar={fechar} />
}

interface Props {
  abas: ReactNode
}

/**
 * When the key changes, ContasAPagar mounts again and loses its local state, such as an open
 * new-bill form. The names given to useChaveDoLink leave out id and despesa, which belong to
 * DespesaDoLink.
 */
export const DespesasPage = (props: Props) => (
  <ContasAPagar key={useChaveDoLink('f', 'pend', 'sem', 'de', 'ate')} {...props} />
)

function ContasAPagar({ abas }: Props) {
  const { ator } = useAuth()
  const { empresaSelecionada: empresaId } = useEmpresa()
  const hoje = useHoje()
  const [lancando, setLancando] = useState(false)
  // The company chosen at the top enters through the filters, so the list below needs no separate
  // company argument.
  const { filtros, mudar } = useFiltrosDasDespesas(empresaId)
  const cadastros = useCadastrosDasDespesas()
  const { config } = useParametrosDP()
  const lista = useListaDeDespesas(filtros, hoje)
  // Must come after the list, whose situacaoDe it needs. The janela it returns is rendered near
  // the end of the page; without that, an action that opens a window would show nothing.
  const { acoesDe, abrir, janela } = useAcoesDaDespesa(lista.situacaoDe)
  // Holds ids, not bills. 'Marcar todas' replaces them with the ids of lista.contas, or empties
  // them. Its tick also asks for marcadas to have something, because every is true for an empty
  // list and the box would look ticked with nothing there.
  const marcados = useMarcados()
  // The column picker and the table must get this same object, or a choice made in one would not
  // reach the other.
  const escolha = useColunasEscolhidas('contas-a-pagar', COLUNAS_OPCIONAIS)

  // Decides who can mark bills and categorise by text; without it the table gets no marcados at
  // all.
  const edita = !!ator && lancaDespesas(ator)
  // Adding a bill is a right checked apart from edita. It governs the 'Nova despesa' button and
  // the hint that mentions it on the empty list.
  const insere = !!ator && ehDoFinanceiro(ator) && atorPode(ator, 'inserir')
  // Crosses the marked ids with the bills in the list. An id the list no longer holds, or a bill
  // with exclusao, stays out, so the bar for marked bills does not act on it.
  const marcadas = lista.despesas.filter(({ id, exclusao }) => marcados.ids.has(id) && !exclusao)
  const limpar = () => marcados.definir([])
  // Cancelled bills add nothing but still count as listed: one of 10000 cents and a cancelled one
  // of 5000 read as 2 bills and 10000 cents.
  const total = lista.contas.reduce((soma, um) => soma + (um.conta.status === 'Cancelada' ? 0 : um.valorCentavos), 0)
  const partes = textoDasPartes(lista.linhas, total)
  // The skeleton is only for a first reading with nothing to show. If bills are already there,
  // they stay visible while more is read.
  const lendo = lista.carregando && !lista.contas.length

  // Export waits for both the list and the registers, because the CSV rows are built from the two
  // and would otherwise go out incomplete.
  const acoes = (
    <>
      <OutrasAcoes>
        <BotaoDeExportar
          exportar={() => exportarCsv(linhasDoCsv(lista.linhas, cadastros), `Contas_a_Pagar_${hoje}`)}
          feito={`${lista.linhas.length} lançamento(s) exportados.`}
          vazio="Nada no filtro."
          disabled={!!oQueFaltaLer(estadoDasLeituras(lista, cadastros.leitura))}
        />
        <MenuDeImpressao lista={lista} filtros={filtros} nomes={cadastros} />
        <ImportarPlanilha lado="pagar" />
      </OutrasAcoes>
      {insere && (
        <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setLancando(true)}>
          Nova despesa
        </Botao>
      )}
    </>
  )
  // A reading error replaces filters, table and totals with the message, while the open events,
  // the window of an action and the linked bill stay available. Without an error, lendo is tested
  // before semNada, so the empty message does not appear during the first reading. The table of
  // expected bills shows only for the situations 'todas' and 'aberto' with no pendencia filter.
  return (
    <>
      <TituloDaPagina titulo="Contas a Pagar" acoes={acoes} />
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-3">
        {abas}
        {!lista.erro && (
          <>
            <AntesDaLista
              naFila
              avisos={
                <>
                  <AvisoSemEmpresa faturas={NADA} contratos={NADA} despesas={lista.despesas} />
                  {lista.avisos.map(aviso => (
                    <Aviso key={aviso}>{aviso}</Aviso>
                  ))}
                  <DespesasDeCampoPendentes />
                  <DobroDeBeneficios
                    onde="contas-a-pagar"
                    fechadoAte={config.fechadoAte}
                    nomeDoPosto={id => cadastros.nomeDoDestino(valorDoDestino({ postoId: id }))}
                  />
                </>
              }
            />
            {!lista.semNada && (
              <AntesDaLista naFila titulo="Totais">
                <TotaisDasDespesas
                  lista={lista}
                  escolhida={filtros.situacao}
                  escolher={situacao => mudar({ situacao })}
                />
              </AntesDaLista>
            )}
          </>
        )}
        <EventosEmAberto lado="pagar" />
      </div>
      {lista.erro ? (
        <ErroComTentar mensagem={mensagemDeErro(lista.erro, 'ler as contas a pagar')} />
      ) : (
        <>
          <FiltrosDaTela filtros={filtros} mudar={mudar} cadastros={cadastros} lista={lista} />
          {!lista.semNada && (
            <div className="flex flex-wrap items-center justify-between gap-x-4 text-sm text-slate-600 sm:-my-2.5">
              {edita && (
                <LinhaDeMarcar
                  checked={marcadas.length > 0 && lista.contas.every(({ conta }) => marcados.ids.has(conta.id))}
                  aoMudar={todas => marcados.definir(todas ? lista.contas.map(({ conta }) => conta.id) : [])}
                >
                  Marcar todas
                </LinhaDeMarcar>
              )}
              {!lendo && (
                <p {...comoContagem()} className="ml-auto tabular-nums max-sm:order-last max-sm:w-full">
                  {descreverFiltros(filtros, cadastros)} — {lista.contas.length} conta(s), no valor cheio de{' '}
                  <b className="whitespace-nowrap text-slate-900">{formatarCentavos(total)}</b>
                  {partes && ` (${partes})`}
                </p>
              )}
              <ColunasEscolhidas estado={escolha} />
            </div>
          )}
          {lendo ? (
            <Esqueleto linhas={8} altura="h-12" />
          ) : lista.semNada ? (
            <Painel>
              <Vazio
                icone={<ReceiptText />}
                titulo="Nenhuma conta em aberto, nem paga neste mês"
                dica={insere && 'Comece por "Nova despesa".'}
              />
            </Painel>
          ) : (
            <TabelaDeDespesas
              lista={lista}
              hoje={hoje}
              acoesDe={acoesDe}
              escolha={escolha}
              nomes={cadastros}
              marcados={edita ? marcados : undefined}
              aoAbrir={abrir}
            />
          )}
          {edita && <CategorizarPorTexto despesas={lista.despesas} />}
        </>
      )}
      {marcadas.length > 0 && <BarraDosMarcados marcadas={marcadas} limpar={limpar} />}
      {['todas', 'aberto'].includes(filtros.situacao) && !filtros.pendencia && (
        <QuadroDasPrevistas filtros={filtros} hoje={hoje} nomes={cadastros} />
      )}
      {janela}
      {lancando && <FormularioDaDespesa aoFechar={() => setLancando(false)} />}
      <DespesaDoLink />
    </>
  )
}
