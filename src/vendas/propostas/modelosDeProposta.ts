/*
 * Offers ready-made proposals and fits them to the job titles a company has registered. Each
 * template names a preferred title and a family per post; postosDoModelo looks for that title,
 * then for another of the same family, and records what it swapped or couldn't place.
 * aplicarModelo turns the outcome into a partial proposal plus the warnings to show. The templates
 * are shared constants, so posts and equipment are copied with new ids each time one is applied.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { procurarCargo } from '@/cadastro/cargos'
import type { Cargo } from '@/cadastro/tipos'
import type { ItemDeEstrutura } from '@/faturamento/tipos'
import { ITENS_DE_ESTRUTURA_SUGERIDOS } from '../precos/estrutura'
import type { ItemDaProposta } from '../precos/tipos'
import { type FuncaoDaProposta, familiaNaProposta } from './funcoes'
import { novoPosto } from './novaProposta'
import { PRAZO_PADRAO } from './precoDaProposta'
import type { Proposta } from './tipos'

type Familia = FuncaoDaProposta['familia']

export interface PostoDoModelo {
  /**
   * Title looked up first; familia decides which other titles may stand in for it.
   */
  cargoPreferido: string
  familia: Familia
  item: Omit<ItemDaProposta, 'id' | 'cargo'>
}

export interface ModeloDeProposta {
  id: string
  nome: string
  descricao: string
  postos: readonly PostoDoModelo[]
  estrutura: readonly ItemDeEstrutura[]
  prazoContratoMeses?: number
}

/**
 * Equal start and end times stand for a full day, which turno spells out as "24 horas". The
 * overrides in outros are spread last, so they win over these defaults.
 */
const diaENoite = (cargoPreferido: string, familia: Familia, outros: Partial<ItemDaProposta> = {}): PostoDoModelo => ({
  cargoPreferido,
  familia,
  item: {
    quantidade: 1,
    modo: 'posto',
    jornada: '12x36',
    horaInicio: '07:00',
    horaFim: '07:00',
    turno: '24 horas',
    ...outros,
  },
})

/**
 * Builds turno from the two times, so 07:00 and 16:00 give "07:00 às 16:00" and can't disagree
 * with them. With no declared return type, modo needs "as const", or it would widen to string and
 * no longer fit PostoDoModelo.
 */
const deDia = (cargoPreferido: string, familia: Familia, quantidade = 1, horaInicio = '08:00', horaFim = '17:00') => ({
  cargoPreferido,
  familia,
  item: {
    quantidade,
    modo: 'posto' as const,
    jornada: '5x2',
    horaInicio,
    horaFim,
    turno: `${horaInicio} às ${horaFim}`,
  },
})

/**
 * Names must match the suggested list exactly; one that isn't there adds nothing. The result
 * follows that list's order, not the order of the arguments.
 */
const equipamentos = (...nomes: string[]): ItemDeEstrutura[] =>
  ITENS_DE_ESTRUTURA_SUGERIDOS.filter(({ nome }) => nomes.includes(nome))

export const MODELOS_DE_PROPOSTA: readonly ModeloDeProposta[] = [
  {
    id: 'portaria-24h',
    nome: 'Portaria 24 horas',
    descricao: 'Condomínio com um acesso.',
    postos: [diaENoite('Porteiro', 'portaria')],
    estrutura: [],
  },
  {
    id: 'vigilancia-24h',
    nome: 'Vigilância 24 horas',
    descricao: 'Um posto desarmado, dia e noite, com rondas.',
    postos: [diaENoite('Vigilante', 'vigilancia', { periculosidade: true })],
    estrutura: equipamentos('Rádio HT (com bateria e carregador)'),
  },
  {
    id: 'condominio',
    nome: 'Condomínio completo',
    descricao: 'Portaria 24 horas e limpeza das áreas comuns.',
    postos: [diaENoite('Porteiro', 'portaria'), deDia('Auxiliar de Serviços Gerais', 'limpeza', 2, '07:00', '16:00')],
    estrutura: [],
    prazoContratoMeses: 24,
  },
  {
    id: 'escritorio',
    nome: 'Escritório',
    descricao: 'Recepção e limpeza em horário comercial.',
    postos: [deDia('Recepcionista', 'portaria'), deDia('Auxiliar de Serviços Gerais', 'limpeza')],
    estrutura: [],
  },
  {
    id: 'industria',
    nome: 'Indústria',
    descricao: 'Vigilância armada 24 horas e bombeiro civil.',
    postos: [
      diaENoite('Vigilante', 'vigilancia', { periculosidade: true, armamento: 'armado' }),
      diaENoite('Bombeiro Civil', 'bombeiro', { periculosidade: true }),
    ],
    estrutura: equipamentos('Rádio HT (com bateria e carregador)'),
    prazoContratoMeses: 24,
  },
]

export interface PostosDoModelo extends Pick<Proposta, 'prazoContratoMeses'> {
  itens: (ItemDaProposta & { id: string })[]
  estrutura: (ItemDeEstrutura & { id: string })[]
  /**
   * Posts left out because no title of the family exists. A post goes either here or into itens,
   * never both.
   */
  semCargo: { pediu: string; familia: Familia }[]
  /**
   * Posts that were filled with another title; these are in itens too.
   */
  trocas: { pediu: string; usou: string }[]
}

/** Os postos do modelo com os cargos que a empresa tem. */
export function postosDoModelo(modelo: ModeloDeProposta, cargos: readonly Cargo[]): PostosDoModelo {
  // A title with no ativo value counts as active; only an explicit false excludes it. Blank names
  // are dropped because they couldn't label a post.
  const usaveis = cargos.filter(({ ativo, nome }) => ativo !== false && nome?.trim())
  const procurar = procurarCargo(usaveis)
  const itens: PostosDoModelo['itens'] = []
  const semCargo: PostosDoModelo['semCargo'] = []
  const trocas: PostosDoModelo['trocas'] = []
  for (const { cargoPreferido: pediu, familia, item } of modelo.postos) {
    const igual = procurar(pediu)?.nome
    // The shortest name in the family wins, as the likeliest plain title: if both count as
    // limpeza, "Faxineiro" (9 letters) beats "Faxineiro líder" (15). Ties keep the order of
    // registration. The sort works on a new array, so the caller's list is untouched.
    const [parecido] = usaveis
      .map(({ nome }) => nome)
      .filter(nome => familiaNaProposta(nome) === familia)
      .sort((a, b) => a.length - b.length)
    const cargo = igual ?? parecido
    if (!cargo) semCargo.push({ pediu, familia })
    else itens.push({ ...item, id: novoId(), cargo })
    // A swap is reported only when the preferred title wasn't found and a relative took its place.
    if (cargo && !igual) trocas.push({ pediu, usou: cargo })
  }
  return {
    itens,
    estrutura: modelo.estrutura.map(item => ({ ...item, id: novoId() })),
    prazoContratoMeses: modelo.prazoContratoMeses,
    semCargo,
    trocas,
  }
}

/**
 * Typed by family, so adding a family without a label here fails to compile.
 */
const NOME_DA_FAMILIA: Readonly<Record<Familia, string>> = {
  vigilancia: 'vigilância',
  portaria: 'portaria',
  limpeza: 'limpeza',
  bombeiro: 'bombeiro civil',
}

/** O que muda na proposta, e o que avisar a quem escolheu o modelo. */
export function aplicarModelo(modelo: ModeloDeProposta, cargos: readonly Cargo[]) {
  const { itens, estrutura, prazoContratoMeses, semCargo, trocas } = postosDoModelo(modelo, cargos)
  // A template that could place no post still leaves one blank line to fill in. The term and the
  // empty observacao are always set, so merging this replaces earlier values: "portaria-24h" gives
  // 12 months, "condominio" 24.
  const mudanca = {
    itens: itens.length ? itens : [novoPosto()],
    estrutura,
    prazoContratoMeses: prazoContratoMeses ?? PRAZO_PADRAO,
    observacao: '',
  }
  const avisos = [
    ...semCargo.map(
      ({ pediu, familia }) =>
        `O modelo pede um cargo de ${NOME_DA_FAMILIA[familia]} ("${pediu}") e não há nenhum cadastrado — o posto ficou de fora. Cadastre em Administração → Cargos, Setores & Grupos (Cargos e salário base).`,
    ),
    ...trocas.map(
      ({ pediu, usou }) =>
        `O modelo pede "${pediu}" e usei "${usou}", que é o cargo equivalente deste ambiente. Confira.`,
    ),
  ]
  return { mudanca, avisos }
}
