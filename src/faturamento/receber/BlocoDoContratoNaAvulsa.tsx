/*
 * Holds the parts of the invoice form that depend on a contract. BlocoDoContratoNaAvulsa runs the
 * issuing calculation on the current draft and shows its withholdings, blocks and warnings, with
 * the INSS deductions when the contract withholds INSS. CaixaDoAdicional is the tick box that
 * marks the invoice as an extra charge in the month. Neither keeps state: the draft belongs to the
 * form, and changes go back to it through mudar.
 */
import { mesBr } from '@/data/calendario/textos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { Posto } from '@/escalas/tipos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useCadastrosDaCobranca } from '../cobrar/useCadastrosDaCobranca'
import type { OQueCobra } from '../contratos/mesCobrado'
import { instrucoesParaFaturar } from '../emitir/conferirASaida'
import { contratoComInssRetido, DeducoesDoMes } from '../emitir/DeducoesDoMes'
import { retencoesDaEmissao } from '../emitir/retencoesDaEmissao'
import { useContextoDoFaturamento } from '../emitir/useContextoDoFaturamento'
import { textoDaComparacao } from '../retencoes/lei/compararComALei'
import type { Contrato, Fatura, RetencoesDaFatura } from '../tipos'
import { type MesDoContrato, numerosDas } from './EscolhaDoQueCobra'

/**
 * Required strips the optional marks, so every input has a defined value, with '' or 0 for empty.
 * Only deducoesInss may stay undefined, meaning no deductions. The field cobra is not part of
 * Fatura; '' means that the user has not said what the invoice charges.
 */
export type RascunhoDaFatura = Required<
  Pick<
    Fatura,
    | 'clienteId'
    | 'descricao'
    | 'valorCentavos'
    | 'dataVencimento'
    | 'competencia'
    | 'empresaId'
    | 'postoId'
    | 'categoriaId'
    | 'centroCustoId'
    | 'observacao'
    | 'contratoId'
  >
> &
  Pick<Fatura, 'deducoesInss'> & { cobra: OQueCobra | '' }

interface Props {
  contrato: Contrato
  form: RascunhoDaFatura
  mudar: (campos: Partial<RascunhoDaFatura>) => void
}

/**
 * A null result has two readings, told apart by contrato.retencoes: configured but nothing
 * withheld, or never configured. Otherwise it lists each tax with its amount and ends with the net
 * value, joined by ' · '.
 */
function resumoDasRetencoes(retencoes: RetencoesDaFatura | null, contrato: Contrato): string {
  if (!retencoes)
    return contrato.retencoes
      ? 'O contrato diz que este cliente não retém impostos na fonte — a fatura sai pelo valor cheio.'
      : 'Sem retenção configurada no contrato: a avulsa sai pelo valor cheio, como sempre. Configure em Contratos para valer igual em todas as faturas.'
  const itens = retencoes.itens.map(({ rotulo, valorCentavos }) => `${rotulo} ${formatarCentavos(valorCentavos)}`)
  return [...itens, `líquido ${formatarCentavos(retencoes.liquidoCentavos)}`].join(' · ')
}

export function BlocoDoContratoNaAvulsa({
  contrato,
  form,
  mudar,
  postosDoCliente,
}: Props & { postosDoCliente: readonly Posto[] }) {
  const { clientePorId, empresas, hoje } = useCadastrosDaCobranca()
  const { contexto, carregando, erro } = useContextoDoFaturamento()
  // Recalculated on each render from the unsaved draft, with the typed value as the gross. A
  // single posto becomes a one-item list, and no posto becomes undefined rather than a list
  // holding ''. A client or company that is not found goes in as null.
  const { gravadas, bloqueio, pendencias, issPorConferir, comparacao } = retencoesDaEmissao(
    { ...form, brutoCentavos: form.valorCentavos, postoIds: form.postoId ? [form.postoId] : undefined },
    {
      ...contexto,
      contrato,
      postosDoCliente,
      hoje,
      cliente: clientePorId.get(form.clienteId) ?? null,
      empresa: empresas.find(({ id }) => id === form.empresaId) ?? null,
    },
  )
  // These returns come after the hooks, whose order must not change between renders, and before
  // any result is shown, so figures worked out from an incomplete context never reach the screen.
  if (carregando) return <Esqueleto linhas={1} />
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'calcular as retenções')} />

  // A block replaces the pending items instead of joining them, and it also hides the withholding
  // summary below. With no block, the pending items and the ISS remark are joined into one
  // sentence run; filter drops the empty ones, so with nothing to say alerta is '' and no notice
  // is drawn.
  const alerta = bloqueio || [...pendencias, comInicialMaiuscula(issPorConferir ?? '')].filter(Boolean).join(' ')
  const pelaLei = textoDaComparacao(comparacao)
  return (
    <>
      {instrucoesParaFaturar(contrato).map(instrucoes => (
        <Aviso key={instrucoes}>{comInicialMaiuscula(instrucoes)}</Aviso>
      ))}
      {!bloqueio && <p>{resumoDasRetencoes(gravadas, contrato)}</p>}
      {alerta && <Aviso gravidade={bloqueio ? 'impede' : 'atencao'}>{alerta}</Aviso>}
      {pelaLei && form.valorCentavos > 0 && <Aviso gravidade="info">{pelaLei}</Aviso>}
      {contratoComInssRetido(contrato) && (
        <DeducoesDoMes
          contrato={contrato}
          hoje={hoje}
          brutoCentavos={form.valorCentavos}
          valor={form.deducoesInss ?? null}
          aoMudar={deducoes => mudar({ deducoesInss: deducoes ?? undefined })}
        />
      )}
    </>
  )
}

/**
 * Ticking writes 'a-mais' to cobra and unticking writes '', never 'o-mes'. The form reads 'a-mais'
 * as the additional flag of a new invoice.
 */
export function CaixaDoAdicional({
  mes: { competencia, vivas },
  form,
  mudar,
}: Omit<Props, 'contrato'> & { mes: MesDoContrato }) {
  const adicional = form.cobra === 'a-mais'
  // The sentence is split in two because the words "a mais" are set in bold between the halves.
  // The wording depends on whether the month already has live invoices, whose numbers are then
  // listed.
  const [antes, depois] = vivas.length
    ? [
        `este contrato já tem fatura em ${mesBr(competencia)} (${numerosDas(vivas)}). Marque esta caixa se esta é uma cobrança`,
        'no mesmo mês; senão, cancele a outra antes.',
      ]
    : [
        'marque se esta é uma cobrança',
        'num mês em que o contrato já tem fatura (ex.: um serviço extra). Sem marcar, o sistema recusa uma segunda fatura do mesmo contrato no mesmo mês.',
      ]
  // The tick wins over the rest: ticked is 'certo', unticked with live invoices in the month is
  // 'atencao', and unticked in a free month is 'info'.
  return (
    <Aviso gravidade={adicional ? 'certo' : vivas.length ? 'atencao' : 'info'}>
      <LinhaDeMarcar checked={adicional} aoMudar={marcada => mudar({ cobra: marcada ? 'a-mais' : '' })}>
        <strong>Faturamento adicional</strong> — {antes} <strong>a mais</strong> {depois}
      </LinhaDeMarcar>
    </Aviso>
  )
}
