/*
 * Generates the demonstration contracts, with all their dates derived from `hoje`. `gerar` takes
 * the clients and contracts already in the acervo and adds a federal client and four contracts
 * that have no post. Each contract then passes through `comOsTermos`, `particular` and, if it has
 * an index, `reajustesAte`; that order matters because each step reads what the previous one set.
 * The result is a list of documents for clients, index config, contracts and terminations, and
 * `parte` declares that it runs after 'cadastro' and 'escalas'.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Cliente, TipoDeTomador } from '@/cadastro/tipos'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { cnpjDeExemplo } from '@/data/demonstracao/numeros'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { normalizarRegraDeRetencao } from '../retencoes/regra'
import type { RegraDeRetencao } from '../retencoes/tipos'
import type { Contrato, ReajusteDoContrato } from '../tipos'
import type { EncerramentoDeContrato } from './contratoSituacao'
import { acumuladoDoIndice, INDICES_COM_SERIE, type IndicesDeReajuste, mesesDoAcumulado } from './reajusteContrato'

/** Os contratos de exemplo que têm algo de particular. Os demais são um por posto, ativos e em dia. */
export const CONTRATO_DE_EXEMPLO = {
  reajustadoNesteMes: 'contrato-07',
  comDeducoes: 'contrato-15',
  emiteDireto: 'contrato-16',
  semAutomatico: 'contrato-17',
  aMedir: 'contrato-38',
  orgaoFederal: 'contrato-federal',
  suspenso: 'contrato-suspenso',
  encerrando: 'contrato-encerrando',
  encerrado: 'contrato-encerrado',
} as const

/**
 * Serves as the client's id, the seed of its CNPJ and the client reference in the federal contract
 * row, so the three stay in step.
 */
const CLIENTE_FEDERAL = 'cliente-federal'
const AUTOR = 'Financeiro'
/**
 * Used for an anniversary whose accumulated index comes back without `ppm`.
 */
const DISSIDIO_PCT = 5.2
const MESES_DE_INDICE = 54

const PRIVADA = { inssRetido: true, pccRetido: true, pccPela: 'lei', irrfRetido: true, issRetido: true } as const
/**
 * `null` means the contract gets no `retencoes` key at all. The others are partial rules,
 * completed by `normalizarRegraDeRetencao` once the service family is known.
 */
const RETEM: Record<TipoDeTomador, Partial<RegraDeRetencao> | null> = {
  pj_privada: PRIVADA,
  condominio: { ...PRIVADA, irrfRetido: false },
  orgao_federal: { inssRetido: true, orgaoFederal: true, issRetido: true },
  orgao_estadual: { inssRetido: true, irrfRetido: true, issRetido: true },
  orgao_municipal: { inssRetido: true, irrfRetido: true, issRetido: true },
  pessoa_fisica: null,
}

/**
 * Goes to day 1 before shifting, so the length of the month doesn't matter: '2025-03-31' with -1
 * gives '2025-02-01'.
 */
const diaUm = (hoje: Dia, meses: number): Dia => somarMeses(`${hoje.slice(0, 7)}-01`, meses)

function indicesDeExemplo(hoje: Dia): IndicesDeReajuste {
  // Offsets run from -54 to -1, so the series stops at the month before `hoje` and the current
  // month has no index yet.
  const meses = Array.from({ length: MESES_DE_INDICE }, (_, i) => diaUm(hoje, i - MESES_DE_INDICE).slice(0, 7))
  const serie = (nome: string) => {
    const sorteio = criarSorteio(nome)
    // Monthly rates are drawn in hundredths: a draw of 37 becomes 0.37.
    return Object.fromEntries(meses.map(mes => [mes, sorteio.inteiro(5, 70) / 100]))
  }
  return { exemplo: true, series: Object.fromEntries(INDICES_COM_SERIE.map(nome => [nome, serie(nome)])) }
}

/** Um a cada aniversário até aquele dia, de trás para a frente: o valor de hoje é o que se conhece. */
function reajustesAte(ate: Dia, contrato: Contrato, indices: IndicesDeReajuste): ReajusteDoContrato[] {
  // The caller must already have ruled out 'Sem reajuste', and the contract needs a start date and
  // a monthly value, since all three are read without a check.
  const indice = contrato.reajusteIndice!
  const reajustes: ReajusteDoContrato[] = []
  // Starts at the latest anniversary because the known value is today's; the earlier values are
  // worked out from it.
  for (const anos of [3, 2, 1]) {
    const em = somarMeses(contrato.vigenciaInicio!, 12 * anos)
    // An anniversary that falls on `ate` itself still counts.
    if (em > ate) continue
    const acumulado = acumuladoDoIndice(indices.series?.[indice], mesesDoAcumulado(em))
    // Converts parts per million to percent: 45,000 ppm becomes 4.5.
    const percentualPct = 'ppm' in acumulado ? acumulado.ppm / 10_000 : DISSIDIO_PCT
    // The head of the list is the adjustment just after this one, so its starting value is where
    // this one must end. On the first pass the list is empty and the contract's current value is
    // used.
    const paraCentavos = reajustes[0]?.deCentavos ?? contrato.valorMensalCentavos!
    // Undoes the increase by division: 105,200 cents after 5.2% came from 100,000.
    const deCentavos = Math.round(paraCentavos / (1 + percentualPct / 100))
    // Inserting at the front leaves the list in chronological order although the loop runs
    // backwards.
    reajustes.unshift({ em, indice, percentualPct, deCentavos, paraCentavos, por: AUTOR })
  }
  return reajustes
}

function comOsTermos(contrato: Contrato, cliente: Cliente): Contrato {
  const limpeza = contrato.empresaId === SERVICOS
  // A client with no `tipoTomador` is treated as a private company. `pessoa_fisica` yields `null`,
  // and spreading that below adds nothing.
  const retem = RETEM[cliente.tipoTomador ?? 'pj_privada']
  return {
    ...contrato,
    fiscal: { servicoId: limpeza ? 'limpeza' : 'vigilancia' },
    faturamento: { contatoNome: 'Contas a pagar', email: cliente.email ?? '', automatico: true, emitirDireto: false },
    ...(retem && { retencoes: normalizarRegraDeRetencao({ ...retem, familia: limpeza ? 'limpeza' : 'geral' }) }),
    ...(cliente.tipoTomador?.startsWith('orgao') && { administracaoPublica: true }),
  }
}

/**
 * Expects a contract that has already been through `comOsTermos`: the overrides replace
 * `faturamento` and `retencoes` whole, so they copy the common terms before changing a field.
 */
function particular(contrato: Contrato, hoje: Dia): Partial<Contrato> {
  const { faturamento, retencoes } = contrato
  const deducoes = { preveMaterial: true, contratoDiscriminaMaterial: true, materialDiscriminadoPct: 8 }
  // For `hoje` 2025-03-20, the contract adjusted this month starts on 2023-03-01 and ends on
  // 2027-02-28, which puts its second anniversary on 2025-03-01.
  const particulares: Record<string, Partial<Contrato>> = {
    [CONTRATO_DE_EXEMPLO.reajustadoNesteMes]: {
      reajusteIndice: 'IPCA',
      vigenciaInicio: diaUm(hoje, -24),
      vigenciaFim: somarDias(diaUm(hoje, 24), -1),
    },
    [CONTRATO_DE_EXEMPLO.comDeducoes]: {
      reajusteIndice: 'INPC',
      retencoes: { ...retencoes, ...deducoes, valeTransporteCentavos: 246_400, alimentacaoCentavos: 642_400 },
      calendarioFaturamento: { prazoAtestoDias: 5, condicao: { tipo: 'dia-util', dia: 10 } },
    },
    [CONTRATO_DE_EXEMPLO.emiteDireto]: { reajusteIndice: 'IGP-M', faturamento: { ...faturamento, emitirDireto: true } },
    [CONTRATO_DE_EXEMPLO.semAutomatico]: { faturamento: { ...faturamento, automatico: false } },
  }
  return particulares[contrato.id] ?? {}
}

const clienteFederal = (): Cliente => ({
  id: CLIENTE_FEDERAL,
  nome: 'Superintendência Federal de Hidrovias',
  cnpj: cnpjDeExemplo(criarSorteio(CLIENTE_FEDERAL)),
  tipoPessoa: 'PJ',
  status: 'Ativo',
  email: 'financeiro.hidrovias@example.com',
  contatoNome: 'Otávio Bittencourt',
  contatoCargo: 'Fiscal do contrato',
  tipoTomador: 'orgao_federal',
  enderecoFiscal: {
    cep: '20081-250',
    logradouro: 'Avenida do Cais',
    numero: '130',
    complemento: '',
    bairro: 'Saúde',
    cidade: 'Rio de Janeiro',
    uf: 'RJ',
    municipioIbge: '3304557',
  },
})

/** Sem posto: suspender ou encerrar um dos outros mexeria com as escalas. Os que se cobram vendem o que se faz à distância. */
function contratosSemPosto(hoje: Dia, clientes: ReadonlyMap<string, Cliente>, jaHa: number): Contrato[] {
  const { orgaoFederal, suspenso, encerrando, encerrado } = CONTRATO_DE_EXEMPLO
  // Amounts are in whole reais and become cents below, so 58,400 is stored as 5,840,000.
  const linhas: [id: string, clienteId: string, descricao: string, reais: number, resto?: Partial<Contrato>][] = [
    [
      orgaoFederal,
      CLIENTE_FEDERAL,
      'Monitoramento por câmeras da sede e das eclusas',
      58_400,
      { reajusteIndice: 'IPCA' },
    ],
    [suspenso, 'cliente-11', 'Reforço de vigilância em dias de jogo', 12_800, { status: 'Suspenso' }],
    [encerrando, 'cliente-10', 'Alarme monitorado do galpão alugado', 15_900],
    [encerrado, 'cliente-06', 'Vigilância da obra do Armazém C', 21_600],
  ]
  return linhas.map(([id, clienteId, descricao, reais, resto], i) => {
    // Every client named in the rows must be in the map with a fiscal address, or this throws.
    // That is why `gerar` adds the federal client to the map first.
    const { logradouro, numero, bairro, cidade, uf, cep } = clientes.get(clienteId)!.enderecoFiscal!
    // Numbering continues from the contracts that already exist: with 40 of them, the first here
    // is CT-0041. `resto` is spread last so that its status or index wins over the defaults.
    return {
      id,
      numero: `CT-${String(jaHa + i + 1).padStart(4, '0')}`,
      clienteId,
      empresaId: VIGILANCIA,
      descricao,
      status: 'Ativo',
      valorMensalCentavos: reais * 100,
      diaVencimento: 15,
      reajusteIndice: 'Sem reajuste',
      vigenciaInicio: diaUm(hoje, -18),
      vigenciaFim: '',
      enderecos: [{ apelido: 'Sede', logradouro, numero, bairro, cidade, uf, cep }],
      ...resto,
    }
  })
}

function encerramentosDeExemplo(hoje: Dia): EncerramentoDeContrato[] {
  const { encerrando, encerrado } = CONTRATO_DE_EXEMPLO
  const em = (dia: Dia) => ({ quando: `${dia}T14:00:00.000Z`, porUid: 'demonstracao', porNome: AUTOR })
  const aviso = (meses: number) =>
    ({ tipo: 'notificado', motivo: 'rescisao-cliente', dataEfeito: somarDias(diaUm(hoje, meses), 14) }) as const
  // For `hoje` 2025-03-20, the contract being ended was notified on 2025-03-14 with effect on
  // 2025-04-15. The ended one was notified on 2024-10-01, took effect on 2024-11-15 and was
  // concluded on 2024-11-17.
  return [
    { contratoId: encerrando, ...aviso(1), ...em(somarDias(hoje, -6)) },
    { contratoId: encerrado, ...aviso(-4), ...em(diaUm(hoje, -5)) },
    { contratoId: encerrado, tipo: 'concluido', ...em(somarDias(diaUm(hoje, -4), 16)) },
  ]
}

function gerar(hoje: Dia, acervo: Acervo) {
  const federal = clienteFederal()
  const clientes = new Map([...acervo<Cliente>('clientes'), federal].map(cliente => [cliente.id, cliente]))
  const dosPostos = acervo<Contrato>('contratos')
  const indices = indicesDeExemplo(hoje)
  const contratos = [...dosPostos, ...contratosSemPosto(hoje, clientes, dosPostos.length)].map(cru => {
    const comum = comOsTermos(cru, clientes.get(cru.clienteId)!)
    // Later spreads win, so the particular terms override the common ones. `funcoes` is taken out
    // and doesn't go into the documents emitted here.
    const { funcoes, ...contrato } = { ...comum, ...particular(comum, hoje) }
    // Adjustments are computed last because `particular` may have changed the index and the start
    // date.
    return {
      ...contrato,
      reajustes: contrato.reajusteIndice === 'Sem reajuste' ? [] : reajustesAte(hoje, contrato, indices),
    }
  })
  const encerramentos = encerramentosDeExemplo(hoje).map((registro, i) => {
    // Both ids come from `contratosSemPosto`, so the lookup finds them; a termination for an id
    // outside `contratos` would throw here.
    const { clienteId, empresaId } = contratos.find(({ id }) => id === registro.contratoId)!
    return { id: `encerramento-${i + 1}`, ...registro, clienteId, empresaId }
  })
  // Of the clients, just the federal one is emitted, since the others were read from the acervo.
  return [
    documento('clientes', federal),
    documento('config', { id: 'indices', ...indices }),
    ...contratos.map(contrato => documento('contratos', contrato)),
    ...encerramentos.map(registro => documento('contratos_encerramentos', registro)),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas'], gerar }
