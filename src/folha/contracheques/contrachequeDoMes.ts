/*
 * Turns one person's payroll result into the monthly payslip document. contrachequeDoMes takes the
 * lines from verbasDoMes, the totals from the result, and the notes from the helpers that explain
 * holidays, INSS and IRRF. Lines and totals come by separate ways, which is what gives
 * conferirContracheque something to compare.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { dinheiroDoPapel } from '@/data/papel/blocos'
import { formatarCnpj } from '@/data/texto/documento'
import { basesDoInssEDoFgts, basesDoResultado, explicacaoDoIrrf, proventosSoDoLiquido } from '../calculo/resultado'
import type { ResultadoDaFolha } from '../calculo/tipos'
import type { CodigosDasVerbas } from './codigosDasVerbas'
import {
  type DocumentoDePagamento,
  type EmpresaDoContracheque,
  mascararCpf,
  type VerbaDoContracheque,
} from './documento'
import { type HorasDoDemonstrativo, type LinhaDoDemonstrativo, linhasDoDemonstrativo } from './linhasDoDemonstrativo'

export type FichaDoContracheque = Pick<Funcionario, 'nome'> &
  Partial<Pick<Funcionario, 'matricula' | 'cargo' | 'admissao' | 'cpf'>>

export interface ExplicacoesDoMes extends HorasDoDemonstrativo {
  explicacaoNoturno?: string | null
  explicacaoExtra?: string | null
}

interface PedidoDoContracheque extends ExplicacoesDoMes {
  ficha: FichaDoContracheque
  r: ResultadoDaFolha
  competencia: Mes
  empresa: EmpresaDoContracheque
  posto?: string | null
  pagamento?: DocumentoDePagamento['pagamento']
  partesDoPagamento?: DocumentoDePagamento['partesDoPagamento']
  codigos?: CodigosDasVerbas
  cbo?: string | null
  mensagens?: readonly string[]
}

/**
 * A blank nome falls back to razaoSocial and then to the word Empresa, so even a null company has
 * a name on paper. The other fields turn an empty string into null.
 */
export const empresaDoContracheque = (
  empresa: (Partial<Empresa> & { razaoSocial?: string }) | null | undefined,
): EmpresaDoContracheque => ({
  id: empresa?.id ?? null,
  nome: empresa?.nome?.trim() || empresa?.razaoSocial?.trim() || 'Empresa',
  cnpj: formatarCnpj(empresa?.cnpj) || null,
  endereco: empresa?.endereco || null,
  logo: empresa?.logoDataUrl || null,
  cor: empresa?.cor || null,
})

/**
 * The CPF is masked before it enters the document: 12345678909 becomes ***.456.789-**. The ficha
 * type has no posto or cbo, so contrachequeDoMes writes them over this result.
 */
export const pessoaDoContracheque = (ficha: FichaDoContracheque): DocumentoDePagamento['pessoa'] => ({
  nome: ficha.nome,
  matricula: ficha.matricula || null,
  cargo: ficha.cargo || null,
  admissao: ficha.admissao || null,
  cpf: mascararCpf(ficha.cpf),
  posto: null,
})

/** O salário-família e os reembolsos ficam fora de `proventos`, mas a pessoa os recebe. */
export const totalDeProventos = (r: ResultadoDaFolha): number =>
  r.proventos + (r.salarioFamilia || 0) + proventosSoDoLiquido(r)

function verbasDoMes(pedido: PedidoDoContracheque): VerbaDoContracheque[] {
  const { r, codigos } = pedido
  // Sunday and holiday overtime gets its own line only when the company has a code for it: 9000 of
  // overtime, 4000 of it on such days, then becomes lines of 5000 and 4000. Without the code, one
  // line carries the 9000.
  const separarHoraExtra = !!codigos?.get('horaExtraDomFer')
  const { proventos, descontos } = linhasDoDemonstrativo(r, { ...pedido, separarHoraExtra })
  // The keys must equal the labels written by linhasDoDemonstrativo letter for letter; a renamed
  // label would lose its explanation without any error.
  const explicacoes = new Map([
    ['Adicional noturno', pedido.explicacaoNoturno],
    ['Horas extras', pedido.explicacaoExtra],
  ])
  // The code a line brings wins over the company's code for the verba: a reembolso launched with
  // rubrica 320 keeps 320 even if the company maps reembolso to 999.
  const identificar = ({ codigo, verba, descricao, referencia }: LinhaDoDemonstrativo) => ({
    codigo: codigo || (verba && codigos?.get(verba)) || null,
    descricao,
    referencia: referencia || null,
  })
  // A provento with a code of its own gets no explanation, even when its description equals one of
  // the two keys.
  return [
    ...proventos.map(linha => ({
      ...identificar(linha),
      provento: linha.centavos,
      comoFoiCalculado: (!linha.codigo && explicacoes.get(linha.descricao)) || null,
    })),
    ...descontos.map(linha => ({ ...identificar(linha), desconto: linha.centavos })),
  ]
}

/** Quem refaz a conta pelas faixas acha mais INSS do que o descontado aqui: o resto já saiu noutro pagamento do mês. */
export const ondeMaisSaiuOInss = ({ ferias, jaComplementado }: ResultadoDaFolha): string[] => [
  ...(ferias?.recibos.length
    ? [
        `A base de INSS e FGTS inclui ${dinheiroDoPapel(ferias.baseInssCentavos)} das férias deste mês; o INSS que o recibo já descontou por este mês (${dinheiroDoPapel(ferias.inssRetidoCentavos)}) foi abatido.`,
      ]
    : []),
  ...(jaComplementado
    ? [
        `As faixas do INSS contam também ${dinheiroDoPapel(jaComplementado.baseInssCentavos)} já pagos em folha complementar; o INSS que ela descontou (${dinheiroDoPapel(jaComplementado.inssCentavos)}) foi abatido.`,
      ]
    : []),
]

function mensagemDasFerias({ ferias, avosPagos }: ResultadoDaFolha): string[] {
  // Undefined without ferias and an empty string without recibos; both mean there is nothing to
  // say.
  const periodos = ferias?.recibos.map(({ inicio, fim }) => `${diaBr(inicio)} a ${diaBr(fim)}`).join('; ')
  if (!periodos) return []
  return [
    `Férias de ${periodos}: pagas no recibo de férias, à parte. Este demonstrativo paga ${avosPagos}/30 de salário.`,
  ]
}

export function contrachequeDoMes(pedido: PedidoDoContracheque): DocumentoDePagamento {
  const { ficha, r, competencia, empresa } = pedido
  const { inss: baseInss, fgts: baseFgts } = basesDoInssEDoFgts(r)
  // Empty notes must vanish instead of leaving a blank message: '' and null become [], which flat
  // removes. Holiday and INSS sentences are joined into a single message. The two bases are kept
  // apart because they can differ: with accident days the INSS base may be 323790 and the FGTS
  // base 373790. partesDoPagamento exists as a key only when it was given, while pagamento falls
  // back to null.
  return {
    tipo: 'mensal',
    competencia,
    empresa,
    pessoa: { ...pessoaDoContracheque(ficha), cbo: pedido.cbo || null, posto: pedido.posto || null },
    verbas: verbasDoMes(pedido),
    totalProventos: totalDeProventos(r),
    totalDescontos: r.descontos,
    liquido: r.liquido,
    bases: { salarioBase: r.salarioBase, baseInss, baseFgts, fgtsMes: r.fgts, baseIrrf: basesDoResultado(r).irrf },
    mensagens: [
      pedido.mensagens ?? [],
      [...mensagemDasFerias(r), ...ondeMaisSaiuOInss(r)].join(' ') || [],
      explicacaoDoIrrf(r) ?? [],
    ].flat(),
    pagamento: pedido.pagamento ?? null,
    ...(pedido.partesDoPagamento && { partesDoPagamento: pedido.partesDoPagamento }),
  }
}
