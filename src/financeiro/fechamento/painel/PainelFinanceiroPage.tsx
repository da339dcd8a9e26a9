/*
 * Draws the finance panel: the result of a chosen month on top, with its closing card, and today's
 * cash position below. The month comes from the address bar and drives usePainelFinanceiro, whose
 * request feeds the closing card and whose figures feed the indicators and the other cards. The
 * cash projection comes from a separate hook that looks ahead from now and ignores the chosen
 * month. That is why its error has its own notice and does not block the rest. Printing the
 * executive summary needs both sources.
 */
import { Printer } from 'lucide-react'
import { useSearchParams } from 'react-router'
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { ultimosMeses } from '@/faturamento/central/periodoDaCentral'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { AvisoSemEmpresa } from '../../AvisoSemEmpresa'
import { CheckupFinanceiro } from '../../checkup/CheckupFinanceiro'
import { avisoSemFolha } from '../../demonstrativos/dre/avisoSemFolha'
import { soVeParteDoGasto } from '../../limites/avisosDePagamentoPorLimite'
import { apoioDoResultado, papelResumoExecutivo } from '../../papeis/papelResumoExecutivo'
import { recorteDaEmpresa } from '../../papeis/recorteDaEmpresa'
import type { CaixaProjetado } from '../../projecao/montarProjecao'
import { faltaContar, gravidadeDoAperto } from '../../projecao/porFaturar'
import { useProjecaoDeCaixa } from '../../projecao/useProjecaoDeCaixa'
import { CartaoDoFechamento } from './CartaoDoFechamento'
import { CartaoDoCalendario, CartaoDoOrcamento, CartaoDosDevedores, CartaoDosMeses } from './cartoesDoPainel'
import { usePainelFinanceiro } from './usePainelFinanceiro'

/**
 * Sixty months make five years; a month older than that cannot be opened here, not even through
 * the address.
 */
const MESES_NA_LISTA = 60
/**
 * The same figure drives the projection, the text under the lowest balance and the printed
 * summary, so the three agree.
 */
const HORIZONTE_DIAS = 30
const LADO_A_LADO = 'grid grid-cols-1 gap-4 lg:grid-cols-2'

/**
 * Below zero the indicator turns 'grave'; zero itself stays neutral.
 */
const dinheiro = (rotulo: string, centavos: number, apoio: string): Indicador => ({
  rotulo,
  apoio,
  valor: formatarCentavos(centavos),
  tom: centavos < 0 ? 'grave' : 'neutro',
})

/**
 * Keeps the place of an indicator while the projection is missing, so the dash is not mistaken for
 * a balance of zero.
 */
const semValor = (rotulo: string): Indicador => ({ rotulo, valor: '—' })

/**
 * Builds the two cash indicators from the projection. When there is a day on which cash runs
 * short, the text names it; otherwise it states the horizon.
 */
function indicadoresDoCaixa({ projecao, mesesDosContratos }: CaixaProjetado): Indicador[] {
  const { saldoInicialCentavos, menorSaldoCentavos, diaDoAperto } = projecao
  const apoio = diaDoAperto ? `falta caixa a partir de ${diaBr(diaDoAperto)}` : `nos próximos ${HORIZONTE_DIAS} dias`
  const menor = dinheiro('Menor saldo', menorSaldoCentavos, apoio)
  // The shortage is softened only when the projection rates it as attention once the contracts
  // still to be billed are considered. Without a shortage day the question does not arise.
  const cabeNoQueFaltaFaturar = diaDoAperto && gravidadeDoAperto(projecao, mesesDosContratos) === 'atencao'
  // The spread comes first so that 'atencao' replaces the 'grave' a negative balance would have
  // received from `dinheiro`.
  return [
    dinheiro('Disponível agora', saldoInicialCentavos, 'soma das contas do caixa'),
    cabeNoQueFaltaFaturar
      ? { ...menor, tom: 'atencao', apoio: `${apoio}, sem contar o que os contratos ainda vão faturar` }
      : menor,
  ]
}

export function PainelFinanceiroPage() {
  const [busca, setBusca] = useSearchParams()
  const { ator } = useAuth()
  // The first seven characters of the day are the month: '2025-04-05' gives '2025-04'.
  const atual = hoje().slice(0, 7)
  // Reversing puts the oldest month last, which is what `meses.at(-1)` relies on as the lower
  // limit of the month field. The list also validates the address: a `mes` that is malformed, in
  // the future or too old is not found, and the page falls back to the previous month, 2025-03
  // when today is in April 2025.
  const meses = ultimosMeses(atual, MESES_NA_LISTA).reverse()
  // Abre no último mês inteiro, que é o que se entrega.
  const mes = meses.find(um => um === busca.get('mes')) ?? mesAnterior(atual)
  const { pedido, numeros, semOsEventos, leitura } = usePainelFinanceiro(mes)
  // Depends on the horizon alone, so switching months leaves the projection's input unchanged.
  const { caixa, erro } = useProjecaoDeCaixa({ dias: HORIZONTE_DIAS })
  const marca = useMarcaDoFinanceiro()
  const { empresaSelecionada, empresasVisiveis } = useEmpresa()
  const notify = useToast()
  const { resultado, carteira } = numeros

  // True when the user sees only part of the spending; both the budget card and the printed
  // summary have to say so.
  const parcial = !!ator && soVeParteDoGasto(ator)

  // Takes the projection as an argument because it may not exist yet; the button stays disabled
  // until it does, and that is what makes the `!` in the click handler hold.
  function imprimir({ projecao, graves, mesesDosContratos }: CaixaProjetado) {
    const faltou = faltaContar(mesesDosContratos, projecao.diaDoAperto)
    // Adapts the projection to the names the paper expects. The remark about billing still to come
    // goes before the serious warnings, and is left out when there is nothing to say.
    const doPapel = {
      ...projecao,
      disponivelCentavos: projecao.saldoInicialCentavos,
      horizonteDias: HORIZONTE_DIAS,
      ressalvas: faltou ? [faltou, ...graves] : graves,
    }
    // The note about the budget covering the whole group is needed only when there is a budget,
    // one company is selected and the user can see more than one. In the other cases the budget
    // and the rest of the paper need no such distinction.
    const doGrupo = numeros.orcamento && empresaSelecionada && empresasVisiveis.length > 1
    // Partial spending takes precedence over the group note, so at most one of the two budget
    // remarks is printed. The flatMap drops the remarks that came out empty or false.
    const ressalvas = [
      avisoSemFolha(numeros.semFolha, hoje(), numeros.empresasSemFolha),
      semOsEventos,
      parcial
        ? 'O gasto do orçamento é parcial: só o das empresas de quem imprimiu.'
        : doGrupo && 'O orçamento é o do grupo inteiro.',
    ].flatMap(aviso => aviso || [])
    const filtros = [recorteDaEmpresa(ator, empresaSelecionada, empresasVisiveis)]
    // The fields after the spread win over any of the same name in `numeros`, so the paper gets
    // the remarks and the cash data prepared here.
    const papel = papelResumoExecutivo({ ...numeros, filtros, ressalvas, caixa: doPapel, marca })
    // The return value is an error text when the paper could not be opened; an empty result means
    // there is nothing to report.
    const falha = abrirPapel(papel, 'o resumo')
    if (falha) notify(falha, 'error')
  }

  // The `key` on the closing card remounts it when the month changes, so a confirmation window
  // opened for one month cannot stay open over another. Changing the month replaces the current
  // history entry, so the back button leaves the page instead of stepping through months, and it
  // rewrites the query with `mes` alone. The month field marks closed months using the same limit
  // the closing card receives. If the projection is not there, the two cash indicators become
  // dashes while the receivables one still shows its value.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Painel Financeiro"
        subtitulo="O mês inteiro numa tela, e a entrega dele ao contador."
        acoes={
          <>
            <Botao
              variante="secundario"
              icone={<Printer aria-hidden size={16} />}
              disabled={!caixa || leitura.carregando || !!leitura.erro}
              onClick={() => imprimir(caixa!)}
            >
              Resumo executivo
            </Botao>
            <CampoMes
              setas
              className="w-52 sm:w-44"
              de={meses.at(-1)}
              ate={atual}
              nota={um => competenciaFechada(um, pedido.fechadoAte) && 'fechado'}
              valor={mes}
              aoMudar={mes => setBusca({ mes }, { replace: true })}
            />
          </>
        }
      />
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        {semOsEventos && <Aviso>{semOsEventos}</Aviso>}
        <AvisoDeParteDosClientes />
        <AvisoSemEmpresa faturas={pedido.faturas} despesas={pedido.despesas} contratos={pedido.contratos} />
        <Indicadores
          itens={[
            dinheiro('Receita líquida', resultado.receitaCentavos, `competência ${mesBr(mes)}`),
            dinheiro('Resultado', resultado.resultadoCentavos, apoioDoResultado(resultado)),
            dinheiro('Geração de caixa', resultado.geracaoOperacionalCentavos, 'operacional, regime de caixa'),
          ]}
        />
        {numeros.semFolha.length > 0 && (
          <Aviso>
            Falta lançar a folha de {numeros.semFolha.map(mesBr).join(', ')}: sem ela, o resultado parece maior do que
            é.
          </Aviso>
        )}
        {numeros.empresasSemFolha.map(({ empresa, meses }) => (
          <Aviso key={empresa.id}>
            Falta lançar a folha de {meses.map(mesBr).join(', ')} da empresa {empresa.nome}: sem ela, o resultado parece
            maior do que é.
          </Aviso>
        ))}
        <CartaoDoFechamento key={mes} pedido={pedido} depreciacao={numeros.depreciacaoCentavos} />
        <div className={LADO_A_LADO}>
          <CartaoDosMeses {...numeros} />
          <CartaoDoOrcamento {...numeros} parcial={parcial} />
        </div>
        <h2 className="mt-2 text-base font-semibold text-slate-900">Hoje</h2>
        {erro && <Aviso gravidade="impede">Não consegui projetar o caixa. {erro}</Aviso>}
        {caixa?.graves.map(aviso => (
          <Aviso key={aviso}>{aviso}</Aviso>
        ))}
        <Indicadores
          itens={[
            ...(caixa ? indicadoresDoCaixa(caixa) : ['Disponível agora', 'Menor saldo'].map(semValor)),
            dinheiro(
              'A receber',
              carteira.totalAbertoCentavos,
              `${formatarCentavos(carteira.vencidoCentavos)} vencidos`,
            ),
          ]}
        />
        <div className={LADO_A_LADO}>
          <CartaoDoCalendario {...numeros} />
          <CartaoDosDevedores {...numeros} />
        </div>
        <CheckupFinanceiro />
      </AguardarLeitura>
    </Pagina>
  )
}
