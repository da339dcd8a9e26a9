/*
 * Builds made-up transport data for the demonstration: a fare table with an integration rule and
 * an operator fee, and a filled-in benefit record for one employee. Both functions receive today's
 * date and count the price checks and the route date back from it, so the sample does not age.
 * valeDeExemplo picks one of the fixed paths and looks up the mode and price of its legs in
 * TARIFAS, so the record agrees with the table.
 */
import type { CartaoDeVt, Funcionario, ValeTransporteDaFicha } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Posto } from '@/escalas/tipos'
import type { IntegracaoVt, TarifaVt, TaxaDatada } from '../../tipos'
import { ESTADO_DO_RIO, MUNICIPIO_DO_RIO } from '../cartoes'

const daPrefeitura = { abrangencia: MUNICIPIO_DO_RIO, atualizaPeloFeed: true }
const doEstado = { abrangencia: ESTADO_DO_RIO }

/**
 * A path below must use an id from this list, since valeDeExemplo looks it up with no fallback.
 * The integration rule repeats some of these ids, so renaming one means changing it there too.
 */
const TARIFAS: readonly TarifaVt[] = [
  { id: 'onibus-municipal', nome: 'Ônibus municipal', modo: 'onibus', valorCentavos: 470, ...daPrefeitura },
  { id: 'brt', nome: 'BRT', modo: 'brt', valorCentavos: 470, ...daPrefeitura },
  { id: 'vlt', nome: 'VLT', modo: 'vlt', valorCentavos: 470, ...daPrefeitura },
  { id: 'metro', nome: 'Metrô', modo: 'metro', valorCentavos: 790, ...doEstado },
  { id: 'trem', nome: 'Trem', modo: 'trem', valorCentavos: 760, ...doEstado },
  { id: 'barca', nome: 'Barca', modo: 'barca', valorCentavos: 470, ...doEstado },
  {
    id: 'niteroi',
    nome: 'Ônibus para Niterói',
    modo: 'onibus',
    valorCentavos: 0,
    linhas: ['100D', '740D'],
    ...doEstado,
  },
]

/**
 * One fare is dated 240 days back and the others 20, which gives the sample both an old and a
 * recent check.
 */
export const transporteDeExemplo = (hoje: Dia) => ({
  tarifasVT: TARIFAS.map(
    (tarifa): TarifaVt => ({ ...tarifa, conferidoEm: somarDias(hoje, tarifa.id === 'barca' ? -240 : -20) }),
  ),
  integracoesVT: [
    {
      id: 'bilhete-unico-intermunicipal',
      nome: 'Bilhete Único Intermunicipal',
      tarifaIds: ['onibus-municipal', 'brt', 'metro', 'trem', 'barca'],
      conducoes: 2,
      tetoCentavos: 855,
      exigeCadastro: true,
      programa: 'bui',
      sistema: 'riocard',
    },
  ] satisfies IntegracaoVt[],
  taxasDasOperadorasVT: [
    {
      id: 'taxa-riocard',
      sistema: 'riocard',
      desde: '2020-01-01',
      pct: 2,
      condicao: 'taxa de exemplo',
      fonte: 'Exemplo da demonstração: não é a taxa da operadora',
    },
  ] satisfies TaxaDatada[],
})

interface Caminho {
  resumo: string
  trechos: readonly [tarifaId: string, descricao: string][]
  operadoras: readonly CartaoDeVt['operadora'][]
  bui?: true
}

const DE_ONIBUS: Caminho['trechos'][number] = ['onibus-municipal', '483 — Penha × Copacabana']

const DE_TREM_E_METRO: Caminho = {
  resumo: 'Trem Ramal Santa Cruz → Metrô Linha 2',
  trechos: [
    ['trem', 'Ramal Santa Cruz'],
    ['metro', 'Linha 2'],
  ],
  operadoras: ['riocard'],
}

const CAMINHOS: readonly Caminho[] = [
  { resumo: 'Ônibus 483', trechos: [DE_ONIBUS], operadoras: ['jae'] },
  { resumo: 'Trem Ramal Japeri', trechos: [['trem', 'Ramal Japeri']], operadoras: ['riocard'] },
  DE_TREM_E_METRO,
]

/**
 * One path needs two cards; the other repeats the train and metro path with bui turned on, the
 * case in which a declared income gets filled in.
 */
const CAMINHOS_RAROS: readonly Caminho[] = [
  { resumo: 'Ônibus 483 → Metrô Linha 2', trechos: [DE_ONIBUS, ['metro', 'Linha 2']], operadoras: ['jae', 'riocard'] },
  { ...DE_TREM_E_METRO, bui: true },
]

export function valeDeExemplo(pessoa: Funcionario, posto: Posto | undefined, hoje: Dia): ValeTransporteDaFicha {
  const sorteio = criarSorteio(`vale ${pessoa.id}`)
  // A separate draw for the rare paths, so that it takes nothing from the sequence that sets
  // minutes, dates and card digits.
  const excecao = criarSorteio(`caminho raro ${pessoa.id}`)
  // Drawn even when a rare path replaces it, which keeps the later draws from sorteio in the same
  // places.
  const comum = sorteio.um([...CAMINHOS])
  const { resumo, operadoras, bui = false, ...caminho } = excecao.chance(0.15) ? excecao.um([...CAMINHOS_RAROS]) : comum
  const minutos = sorteio.inteiro(35, 95)
  const em = `${somarDias(hoje, -sorteio.inteiro(10, 200))}T13:00:00.000Z`
  const rotaResumo = `${resumo} · ~${minutos} min`
  const trechos = caminho.trechos.map(([tarifaId, descricao], i) => {
    const { modo, valorCentavos } = TARIFAS.find(({ id }) => id === tarifaId)!
    return { id: `vt-${i}`, descricao, modo, tarifaId, tarifaCentavos: valorCentavos, viagensDia: 2 }
  })
  // Two trips a day over each leg, with no integration discount: train 760 and metro 790 give 1550
  // * 2 = 3100.
  const valorDiaCentavos = trechos.reduce((soma, { tarifaCentavos }) => soma + tarifaCentavos * 2, 0)
  return {
    trechos,
    rotaResumo,
    rotaOrigem: `${pessoa.logradouro}, ${pessoa.numero} — ${pessoa.bairro} — ${pessoa.cidade}`,
    rotaDestino: posto?.nome ?? null,
    rotaDuracaoMin: minutos,
    rotaCalculadaEm: em,
    rotaDesatualizada: sorteio.chance(0.02),
    rotaProposta: null,
    cartoes: operadoras.map(operadora => ({
      id: `cartao-${operadora}`,
      operadora,
      numero: sorteio.digitos(13),
      inativo: false,
      bui,
      rendaDeclaradaCentavos: (bui && pessoa.salarioCentavos) || null,
    })),
    historico: [{ em, porNome: 'Rosana Teixeira', valorDiaCentavos, resumo: `Rota traçada: ${rotaResumo}` }],
  }
}
