/*
 * Groups the people's purchases of a month into order proposals, and compares frozen orders with
 * today's figures. proporPedidos sorts the purchases, asks which cards the files would refuse,
 * then splits by company and operator; in VT a person yields one line per card, in other benefits
 * a single line with the company's operator. People who cannot enter go to foraDoPedido with a
 * reason. identificacoesQueMudaram and diferencasDesdeOCongelamento later set today's lines
 * against the frozen data and report changes of identity or money as ready texts.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, soDigitos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Beneficio } from '../compraDeBeneficio'
import { ajustesDosArquivos, arquivosDoMes } from '../operadoras/arquivos/arquivosDoMes'
import { OPERADORAS_VR_VA } from '../operadoras/fornecedoras'
import { cartaoDoSistema, diaDaCompetencia, nomeDoSistema } from '../transporte/cartoes'
import { salarioNoBilheteUnico } from '../transporte/integracoes'
import type {
  CompraDaPessoaNoMes,
  FichaDaLinha,
  ForaDoPedido,
  LinhaDoPedido,
  PedidoBeneficio,
  PropostaDoPedido,
} from './tipos'

export interface ContextoDaProposta {
  beneficio: Beneficio
  competencia: Mes
  config: ParametrosDoDp
  /** As ativas. */
  empresas: readonly Pick<Empresa, 'id' | 'nome' | 'cnpj'>[]
  /**
   * Keyed by company id and used for benefits other than VT, whose operators come from the
   * porCartao parts of each purchase.
   */
  fornecedoraPorEmpresa?: Readonly<Partial<Record<string, string | null>>>
  baseLegal: BaseParaCalculo
}

/**
 * Fields outside this list are not copied one by one into the ficha, so a new plain field has to
 * be added here to reach the line.
 */
const NA_FICHA = [
  'id',
  'nome',
  'cpf',
  'matricula',
  'rg',
  'dataNasc',
  'nomeMae',
  'cargo',
  'setor',
  'admissao',
  'empresaId',
  'cep',
  'logradouro',
  'numero',
  'complemento',
  'bairro',
  'cidade',
  'uf',
] as (keyof FichaDaLinha & keyof Funcionario)[]

/**
 * Undefined fields are skipped while null ones are copied, and the final cast hides missing fields
 * from the type checker. The salary enters just when salarioNoBilheteUnico returns one for the day
 * of the competencia.
 */
function fichaDaLinha(func: Funcionario, competencia: Mes): FichaDaLinha {
  const { esocial, valeTransporte: vale } = func
  // Com outro salário o bilhete único podia não valer, e a rota já não fecharia com o que se comprou.
  const salarioCentavos = salarioNoBilheteUnico(func, diaDaCompetencia(competencia))
  const daPessoa: Record<string, unknown> = {}
  for (const campo of NA_FICHA) if (func[campo] !== undefined) daPessoa[campo] = func[campo]
  return {
    ...daPessoa,
    ...(salarioCentavos !== null && { salarioCentavos }),
    sexo: esocial?.sexo ?? null,
    ...(vale && { valeTransporte: { trechos: vale.trechos ?? [], cartoes: vale.cartoes ?? [] } }),
  } as FichaDaLinha
}

/**
 * Builds the line as if the whole purchase went to one operator. vtPessoa and cartao start as
 * null, and linhasDosCartoes overrides them along with the amounts when the purchase is split by
 * card.
 */
function linhaDaCompra(compra: CompraDaPessoaNoMes, competencia: Mes): LinhaDoPedido {
  const { func, posto, dias, valorDiaCentavos, carregarCentavos, descontoCentavos } = compra
  const { convencao, recuo, porQueRecuo, porQue, explicacao, descontosDoMes, credito, vtPctDoSalario } = compra
  return {
    funcionarioId: func.id,
    nome: func.nome,
    cpf: func.cpf || null,
    matricula: func.matricula || null,
    cargo: func.cargo || null,
    postoId: posto?.id ?? null,
    postoNome: posto?.nome ?? null,
    convencao,
    recuo,
    porQueRecuo,
    porQue,
    explicacao,
    descontosDoMes,
    credito,
    vtPctDoSalario,
    dias,
    valorDiaCentavos,
    carregarCentavos,
    descontoCentavos,
    ficha: fichaDaLinha(func, competencia),
    vtPessoa: null,
    cartao: null,
    ajuste: null,
  }
}

/** O desconto em folha é um só: vai no cartão que leva a maior parte. */
function linhasDosCartoes(compra: CompraDaPessoaNoMes, competencia: Mes) {
  const { dias, valorDiaCentavos, carregarCentavos, porCartao, func } = compra
  // The largest part comes first, and on a tie the given order stays. With parts of 12000 and 8000
  // and a discount of 6000, the first line gets 6000 and the second 0, so adding up the lines does
  // not deduct twice.
  const maior = porCartao.toSorted((a, b) => b.carregarCentavos - a.carregarCentavos)[0]
  const inteira = linhaDaCompra(compra, competencia)
  // Each line takes its own card's amounts, while vtPessoa keeps the person's figures over all
  // cards, which a single line could not give back.
  return porCartao.map(parte => ({
    operadora: parte.sistema,
    linha: {
      ...inteira,
      valorDiaCentavos: parte.valorDiaCentavos,
      carregarCentavos: parte.carregarCentavos,
      descontoCentavos: parte === maior ? compra.descontoCentavos : 0,
      vtPessoa: { dias, valorDiaCentavos, carregarCentavos },
      cartao: cartaoDoSistema(func.valeTransporte?.cartoes, parte.sistema)?.numero?.trim() || null,
    },
  }))
}

const deFora = ({ func }: CompraDaPessoaNoMes, valorCentavos: number, motivo: string): ForaDoPedido => ({
  funcionarioId: func.id,
  nome: func.nome,
  valorCentavos,
  motivo,
})

/**
 * The negated comparison makes NaN count as no value too. An empty array means nothing to report
 * and disappears in flatMap. Someone with semCartao may still have lines on other cards, and is
 * then both in a proposal's lines and in foraDoPedido.
 */
function foraDeTodos(compra: CompraDaPessoaNoMes): ForaDoPedido | [] {
  if (!(compra.carregarCentavos > 0)) return deFora(compra, 0, compra.foraPorque || 'valor zero no mês')
  return compra.semCartao ? deFora(compra, compra.semCartao.valorCentavos, compra.semCartao.motivo) : []
}

/** Por que o arquivo de um cartão deixaria a pessoa de fora. */
function recusasDoArquivo(compras: readonly CompraDaPessoaNoMes[], contexto: ContextoDaProposta) {
  const { beneficio, competencia, config, empresas, baseLegal } = contexto
  // For benefits other than VT the list is empty, so none of their people is tested against a card
  // file.
  const pessoas = beneficio === 'VT' ? compras.map(compra => ({ ...compra, postoId: null, postoNome: null })) : []
  const pedido = { ...ajustesDosArquivos(config, empresas), beneficio, competencia, pessoas, agora: new Date() }
  // The key joins person and system, because someone refused on one card may be accepted on
  // another.
  const motivos = new Map(
    arquivosDoMes(pedido, baseLegal).fora.map(({ pessoaId, sistema, motivo }) => [`${pessoaId}/${sistema}`, motivo]),
  )
  return (funcionarioId: string, sistema: string) => motivos.get(`${funcionarioId}/${sistema}`)
}

export const nomeDaOperadora = (beneficio: Beneficio, operadora: string): string =>
  beneficio === 'VT'
    ? nomeDoSistema(operadora)
    : (OPERADORAS_VR_VA.find(({ id }) => id === operadora)?.nome ?? operadora)

export const somaDasLinhas = (linhas: readonly LinhaDoPedido[]): number =>
  linhas.reduce((soma, { carregarCentavos }) => soma + carregarCentavos, 0)

/** Uma proposta por empresa e operadora; no transporte, por cartão, e quem tem dois entra nas duas. */
export function proporPedidos(
  compras: readonly CompraDaPessoaNoMes[],
  contexto: ContextoDaProposta,
): PropostaDoPedido[] {
  const { beneficio, competencia, empresas, fornecedoraPorEmpresa } = contexto
  // The id settles equal names, so the line order does not depend on how the purchases arrived.
  const porNome = compras.toSorted(
    (a, b) => compararTexto(a.func.nome, b.func.nome) || compararTexto(a.func.id, b.func.id),
  )
  // Asked once for all purchases before the split, so daEmpresa just looks up the answers.
  const foraDoArquivo = recusasDoArquivo(porNome, contexto)

  function daEmpresa(empresaId: string, dela: readonly CompraDaPessoaNoMes[]): PropostaDoPedido[] {
    const empresaNome = empresaId
      ? (empresas.find(({ id }) => id === empresaId)?.nome ?? 'Empresa não cadastrada')
      : 'Sem empresa na ficha'
    // These reasons are not tied to one operator's group, so each proposal of the company repeats
    // them.
    const foraDaEmpresa = dela.flatMap(foraDeTodos)
    const itens = dela
      .filter(({ carregarCentavos }) => carregarCentavos > 0)
      .flatMap(compra =>
        (beneficio === 'VT'
          ? linhasDosCartoes(compra, competencia)
          : [{ operadora: fornecedoraPorEmpresa?.[empresaId] ?? '', linha: linhaDaCompra(compra, competencia) }]
        ).map(item => ({ ...item, compra, recusa: foraDoArquivo(compra.func.id, item.operadora) })),
      )
    return [...agruparPor(itens, ({ operadora }) => operadora)].map(([operadora, todos]) => {
      // A group stays even if all its people are refused: the proposal then has no lines, a total
      // of zero and the reasons in foraDoPedido.
      const entram = todos.filter(({ recusa }) => !recusa)
      const linhas = entram.map(({ linha }) => linha)
      const recusados = todos.flatMap(({ compra, linha, recusa }) =>
        recusa ? deFora(compra, linha.carregarCentavos, recusa) : [],
      )
      // Month, company, benefit and operator together identify a proposal, for example
      // 2024-05_e1_VT_x. The fine text comes from the first accepted person who has one.
      return {
        chave: [competencia, empresaId, beneficio, operadora].join('_'),
        competencia,
        empresaId,
        empresaNome,
        beneficio,
        operadora,
        linhas,
        operadoraNome: nomeDaOperadora(beneficio, operadora),
        foraDoPedido: [...recusados, ...foraDaEmpresa],
        totalCentavos: somaDasLinhas(linhas),
        multaPorAtraso: entram.find(({ compra }) => compra.multaPorAtraso)?.compra.multaPorAtraso ?? null,
      }
    })
  }

  // People without a company form a group of their own instead of being lost.
  return [...agruparPor(porNome, ({ func }) => func.empresaId ?? '')]
    .flatMap(([empresaId, dela]) => daEmpresa(empresaId, dela))
    .sort((a, b) => compararTexto(a.empresaNome, b.empresaNome) || compararTexto(a.operadoraNome, b.operadoraNome))
}

/**
 * Holds one line per person, and the last one wins. In VT a person has a line for each card, so
 * pass the lines of a single operator.
 */
const mapaPorPessoa = (linhas: readonly LinhaDoPedido[]) => new Map(linhas.map(linha => [linha.funcionarioId, linha]))

export interface DiferencaDoCongelamento {
  funcionarioId: string
  nome: string
  tipo: 'saiu' | 'valor' | 'entrou' | 'identificacao'
  deCentavos: number
  paraCentavos: number
  texto: string
}

/** O arquivo leva a pessoa como ela foi congelada: num cartão que já não é dela, o crédito se perde. */
export function identificacoesQueMudaram(
  congeladas: readonly LinhaDoPedido[],
  linhasDeHoje: readonly LinhaDoPedido[],
): DiferencaDoCongelamento[] {
  const deHoje = mapaPorPessoa(linhasDeHoje)
  return congeladas.flatMap(({ funcionarioId, nome, carregarCentavos: centavos, ...era }) => {
    // Someone absent today is compared with their own frozen data and so reports nothing here;
    // diferencasDesdeOCongelamento covers them as 'saiu'.
    const hoje = deHoje.get(funcionarioId) ?? era
    // The CPF is compared by its digits, so a change of punctuation does not count. The other two
    // must match exactly.
    const mudou = [
      soDigitos(hoje.cpf) !== soDigitos(era.cpf) && 'o CPF',
      hoje.matricula !== era.matricula && 'a matrícula',
      hoje.cartao !== era.cartao && 'o cartão',
    ].filter(Boolean)
    if (!mudou.length) return []
    const texto = `${nome}: mudou ${mudou.join(' e ')}`
    // Both amounts are the frozen one, since this difference is not about money.
    return { funcionarioId, nome, tipo: 'identificacao', deCentavos: centavos, paraCentavos: centavos, texto }
  })
}

/** Num pedido de escolhidos, `linhasDeHoje` são só as deles: também quem ficou de fora ao congelar pode entrar. */
export function diferencasDesdeOCongelamento(
  { pessoasIds, calculados }: Pick<PedidoBeneficio, 'pessoasIds' | 'calculados'>,
  nomes: ReadonlyMap<string, string>,
  linhasDeHoje: readonly LinhaDoPedido[],
): DiferencaDoCongelamento[] {
  const deHoje = mapaPorPessoa(linhasDeHoje)
  const dentro = new Set(pessoasIds)
  // Someone without a line today gets paraCentavos 0. Their name then has to come from nomes, with
  // 'pessoa' as the last resort.
  function diferenca(funcionarioId: string, tipo: 'saiu' | 'valor' | 'entrou', deCentavos: number) {
    const linha = deHoje.get(funcionarioId)
    const nome = nomes.get(funcionarioId) ?? linha?.nome ?? 'pessoa'
    const paraCentavos = linha?.carregarCentavos ?? 0
    const de = formatarCentavos(deCentavos)
    const para = formatarCentavos(paraCentavos)
    const textos = {
      saiu: `hoje não entraria (${de} → fora)`,
      valor: `${de} → ${para}`,
      entrou: `hoje entraria (${para})`,
    }
    return { funcionarioId, nome, tipo, deCentavos, paraCentavos, texto: `${nome}: ${textos[tipo]}` }
  }
  // Say a was frozen at 10000 and b at 5000, and today a has 12000, b has no line and the newcomer
  // c has 3000: a gives 'valor', b 'saiu' and c 'entrou'. Equal amounts give nothing. A frozen
  // person whose line is zero today counts as 'valor', not 'saiu', while a newcomer needs more
  // than zero to be listed.
  return [
    ...Object.entries(calculados)
      .filter(([id, congelado]) => dentro.has(id) && deHoje.get(id)?.carregarCentavos !== congelado)
      .map(([id, congelado]) => diferenca(id, deHoje.has(id) ? 'valor' : 'saiu', congelado)),
    ...linhasDeHoje
      .filter(linha => !dentro.has(linha.funcionarioId) && linha.carregarCentavos > 0)
      .map(({ funcionarioId }) => diferenca(funcionarioId, 'entrou', 0)),
  ]
}
