/*
 * Opens one invoice in a drawer, read by id, with its actions, amounts, data, fiscal note and
 * timeline. DetalheDaFatura does the reading and decides between content, skeleton and the reason
 * for showing nothing; Conteudo then hands the loaded invoice to the blocks. Two helpers turn the
 * invoice into rows for Valores, and central supplies the current day, the names, the contracts
 * and the editing permission.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { empresaDaFatura, faturaEmAberto } from '@/data/empresa/faturas'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { type LinhaDeValor, Valores } from '@/data/ui/pagina/Valores'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { textoDoProRata } from '../../contratos/valorDoMes'
import { itensDeRetencao } from '../../fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '../../fatura/faturaNoTempo'
import { SecaoDaNotaFiscal } from '../../notas/SecaoDaNotaFiscal'
import { AcoesDaFatura } from '../../receber/AcoesDaFatura'
import type { Fatura } from '../../tipos'
import { SelosDaFatura } from '../lista/SelosDaFatura'
import { ROTULOS_DO_TIPO_DE_ORIGEM, tipoDeOrigem } from '../origemDaFatura'
import { dinheiroNaLista } from '../totaisDaLista'
import type { Central } from '../useCentral'
import { AcessoAoPortal } from './AcessoAoPortal'
import { AuditoriaDaFatura } from './AuditoriaDaFatura'
import { diferencaNoPagamento } from './diferencaNoPagamento'
import { LigarAoContrato } from './LigarAoContrato'
import { LinhaDoTempo } from './LinhaDoTempo'
import { MudarOQueCobra } from './MudarOQueCobra'

type Props = { fatura: Fatura; central: Central }

/**
 * Gives false, not a text, for zero or negative amounts, which lets callers chain a fallback with
 * ||.
 */
const abatido = (centavos: number) => centavos > 0 && `− ${formatarCentavos(centavos)}`

/**
 * Rows go from gross through the deductions to net, then to what was received and what is left.
 * Gross and net are formatted even at zero; received and balance become false there, as the
 * deductions do through abatido.
 */
function linhasDoDinheiro(fatura: Fatura, hoje: Dia): LinhaDeValor[] {
  const dinheiro = dinheiroNaLista(fatura, hoje)
  // The sign decides the format. A difference of −500 goes into abatido as 500 and gets the minus
  // sign; one of +500 goes in as −500, gives false and falls to plain formatarCentavos. Without a
  // difference, both label and value are empty.
  const diferenca = diferencaNoPagamento(fatura, hoje)
  return [
    ['Bruto', formatarCentavos(dinheiro.brutoCentavos), true],
    ...itensDeRetencao(fatura).map(({ rotulo, centavos }) => [rotulo, abatido(centavos)] as const),
    ['Desconto', abatido(dinheiro.descontoCentavos)],
    ['Notas de crédito', abatido(dinheiro.creditoCentavos)],
    ['Líquido', formatarCentavos(dinheiro.liquidoCentavos), true],
    [diferenca?.rotulo ?? '', diferenca && (abatido(-diferenca.centavos) || formatarCentavos(diferenca.centavos))],
    ['Recebido', dinheiro.recebidoCentavos > 0 && formatarCentavos(dinheiro.recebidoCentavos)],
    ['Saldo em aberto', dinheiro.saldoCentavos > 0 && formatarCentavos(dinheiro.saldoCentavos), true],
  ]
}

/**
 * Optional fields pass through as undefined when absent. The company is worked out from the
 * invoice together with contratosPorId, so it depends on the contracts loaded in central. A
 * contract whose name is not found still gets its link, under the word "Abrir".
 */
function linhasDosDados({ fatura, central: { nomes, contratosPorId } }: Props): LinhaDeValor[] {
  const { contratoId, proRata, agrupamento } = fatura
  return [
    ['Competência', mesBr(competenciaDaFatura(fatura))],
    ['Emissão', diaBr(fatura.dataEmissao)],
    ['Vencimento', diaBr(fatura.dataVencimento)],
    ['Empresa', nomes.empresa(empresaDaFatura(fatura, contratosPorId))],
    ['Origem', ROTULOS_DO_TIPO_DE_ORIGEM[tipoDeOrigem(fatura)]],
    [
      'Contrato',
      contratoId && (
        <LinkDeRota key={contratoId} to={`/app/contratos?contrato=${contratoId}`}>
          {nomes.contrato(contratoId) ?? 'Abrir'}
        </LinkDeRota>
      ),
    ],
    [
      'Cobrança agrupada',
      agrupamento && (
        <LinkDeRota key={agrupamento.id} to={`/app/cobrancas-agrupadas?cobranca=${agrupamento.id}`}>
          {agrupamento.numero}
        </LinkDeRota>
      ),
    ],
    ['Pró-rata', proRata && textoDoProRata(proRata)],
    ['Nota emitida fora', fatura.numeroNotaFiscal],
    ['Observação', fatura.observacao],
  ]
}

/**
 * LigarAoContrato and MudarOQueCobra are both mounted for editors, and each decides from the
 * invoice whether it has anything to show. A contract absent from contratosPorId reaches
 * MudarOQueCobra as undefined, and it then renders nothing. The portal access is mounted only for
 * open invoices, so closed ones do not trigger that read.
 */
const Conteudo = ({ fatura, central }: Props) => (
  <>
    <div className="flex flex-wrap items-center justify-between gap-3">
      <SelosDaFatura fatura={fatura} central={central} />
      <AcoesDaFatura fatura={fatura} />
    </div>
    {central.podeEditar && <LigarAoContrato fatura={fatura} contratos={central.contratos} />}
    {central.podeEditar && (
      <MudarOQueCobra fatura={fatura} contrato={central.contratosPorId.get(fatura.contratoId ?? '')} />
    )}
    <AuditoriaDaFatura fatura={fatura} podeEditar={central.podeEditar} />
    <BlocoDaJanela titulo="Valores">
      <Valores linhas={linhasDoDinheiro(fatura, central.hoje)} />
    </BlocoDaJanela>
    <BlocoDaJanela titulo="Dados">
      <Valores linhas={linhasDosDados({ fatura, central })} />
    </BlocoDaJanela>
    <BlocoDaJanela>
      <SecaoDaNotaFiscal fatura={fatura} />
    </BlocoDaJanela>
    <BlocoDaJanela titulo="Linha do tempo">
      <LinhaDoTempo fatura={fatura} />
      {faturaEmAberto(fatura) && <AcessoAoPortal fatura={fatura} />}
    </BlocoDaJanela>
  </>
)

/** Lê a fatura pelo id: o link abre também a que a lista não carregou. */
export function DetalheDaFatura({ id, central, aoFechar }: { id: string; central: Central; aoFechar: () => void }) {
  // The remaining fields of the read stay in leitura, from which porQueNaoAparece builds the
  // explanation.
  const { data: fatura, carregando, ...leitura } = useDoc('faturas', id)
  const porQueNao = porQueNaoAparece(leitura, 'esta fatura', 'Esta fatura não existe, ou não está ao seu alcance.')
  // The title has three forms: with the number, "Fatura sem número" for a loaded invoice without
  // one, and just "Fatura" while there is none, where trim drops the trailing space. A loaded
  // invoice is shown even if carregando is true; the skeleton and the reason apply only without
  // one.
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={`Fatura ${fatura?.numero ? `nº ${fatura.numero}` : fatura ? 'sem número' : ''}`.trim()}
      subtitulo={fatura && [central.nomes.cliente(fatura.clienteId), fatura.descricao].filter(Boolean).join(' — ')}
    >
      {fatura && <Conteudo fatura={fatura} central={central} />}
      {!fatura && (carregando ? <Esqueleto linhas={8} /> : <Vazio titulo={porQueNao} />)}
    </Gaveta>
  )
}
