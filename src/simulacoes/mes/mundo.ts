import { type Dia, diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { diasSeguidos } from '@/escalas/agenda/quadro'

/*
 * Uma empresa de portaria e limpeza num mês como os outros: quem é esperado onde, e o que acontece a alguns. Ninguém sabe aqui o que o
 * sistema diz.
 */

export const PRIMEIRO: Dia = '2026-09-01'
const FERIADO: Dia = '2026-09-07'

export interface Jornada {
  tipo: '12x36' | '5x2'
  entrada: string
  saida: string
  /** Quatro horas seguidas, sem almoço. */
  curta?: true
}
const DE_DIA: Jornada = { tipo: '12x36', entrada: '07:00', saida: '19:00' }
const DE_NOITE: Jornada = { tipo: '12x36', entrada: '19:00', saida: '07:00' }
const COMERCIAL: Jornada = { tipo: '5x2', entrada: '08:00', saida: '17:00' }
const DE_MANHA: Jornada = { tipo: '5x2', entrada: '07:00', saida: '16:00' }
const AO_ALMOCO: Jornada = { tipo: '5x2', entrada: '11:00', saida: '15:00', curta: true }

interface Equipe {
  nomes: string
  jornada: Jornada
  cargo?: string
  /** As pessoas que o cliente paga, se não são as que lá estão. */
  pagas?: number
}

interface PostoCombinado {
  nome: string
  equipes: readonly Equipe[]
  fechaNoFeriado?: true
  /** Quem lá trabalha bate pelo telefone, onde às vezes não há sinal. */
  semRelogio?: true
}

const CLIENTES: Readonly<Record<string, readonly PostoCombinado[]>> = {
  'Condomínio Aurora': [
    {
      nome: 'Portaria Aurora',
      equipes: [
        { nomes: 'Davi Dora', jornada: DE_DIA },
        { nomes: 'Nara Nilo', jornada: DE_NOITE },
      ],
    },
    { nome: 'Garagem Aurora', equipes: [{ nomes: 'Gabi Gil', jornada: DE_NOITE }] },
  ],
  'Escola Horizonte': [
    {
      nome: 'Portaria Escola',
      equipes: [{ nomes: 'Elisa Eva Enzo Edu Ester', jornada: COMERCIAL, pagas: 4 }],
      fechaNoFeriado: true,
    },
    {
      nome: 'Recepção Escola',
      equipes: [
        { nomes: 'Rita', jornada: COMERCIAL, cargo: 'Recepcionista' },
        { nomes: 'Lia', jornada: AO_ALMOCO, cargo: 'Recepcionista' },
      ],
      fechaNoFeriado: true,
    },
  ],
  'Fábrica Delta': [
    {
      nome: 'Guarita Fábrica',
      equipes: [
        { nomes: 'Fabio Flavia', jornada: DE_DIA, cargo: 'Vigilante' },
        { nomes: 'Fausto Fatima', jornada: DE_NOITE, cargo: 'Vigilante' },
      ],
    },
    {
      nome: 'Pátio Fábrica',
      equipes: [{ nomes: 'Felipe Flora', jornada: DE_NOITE, cargo: 'Vigilante' }],
      semRelogio: true,
    },
  ],
  'Edifício Norte': [
    { nome: 'Recepção Norte', equipes: [{ nomes: 'Nadia Noel Nina Nestor Norma Nuno', jornada: COMERCIAL, pagas: 7 }] },
    {
      nome: 'Portaria Norte',
      equipes: [
        { nomes: 'Oto Olga', jornada: DE_DIA },
        { nomes: 'Oscar Odete', jornada: DE_NOITE },
      ],
    },
  ],
  'Loja Sol': [
    { nome: 'Entrada Loja', equipes: [{ nomes: 'Luis', jornada: DE_DIA, pagas: 2 }] },
    {
      nome: 'Limpeza Loja',
      equipes: [{ nomes: 'Lara Leo Lina Lauro Lucia Luan', jornada: DE_MANHA, cargo: 'Auxiliar de limpeza' }],
    },
  ],
  'Hospital Santa Clara': [
    {
      nome: 'Recepção Hospital',
      equipes: [
        { nomes: 'Hugo Helena Heitor Hilda', jornada: DE_DIA, cargo: 'Recepcionista' },
        { nomes: 'Honorio Heloisa Humberto Hebe', jornada: DE_NOITE, cargo: 'Recepcionista' },
      ],
    },
    {
      nome: 'Limpeza Hospital',
      equipes: [{ nomes: 'Ivo Ines Iara Igor Isis Ilda Ian Irma', jornada: DE_MANHA, cargo: 'Auxiliar de limpeza' }],
    },
  ],
}

/** Estes são da casa, e vão aonde falta alguém. */
const RESERVAS: readonly Equipe[] = [
  { nomes: 'Rosa Rute', jornada: DE_DIA },
  { nomes: 'Raul Rui', jornada: DE_NOITE },
]
export const DO_ESCRITORIO = { Marta: 'Analista de RH', Miguel: 'Analista financeiro', Mauro: 'Supervisor' }

export interface Pessoa {
  id: string
  cargo: string
  jornada: Jornada
  /** No 12x36, um dia em que trabalha. */
  base: Dia
  admissao: Dia
  /** Vazio, é da reserva. */
  postoId: string
  transferida?: { desde: Dia; postoId: string }
  ultimoDia?: Dia
  ferias?: { de: Dia; ate: Dia }
  /** Os dias que trocou com um colega: se neles trabalha. */
  trocas: Map<Dia, boolean>
}

/** As pessoas que se pagam num posto, em cada horário. */
export interface Lugar extends Jornada {
  cargo: string
  quantidade: number
}

export interface PostoVivido extends Omit<PostoCombinado, 'equipes'> {
  id: string
  clienteId: string
  lugares: Lugar[]
}

export interface Mundo {
  clientes: { id: string; nome: string }[]
  postos: PostoVivido[]
  pessoas: Pessoa[]
  /** Chamados à última hora, e pagos ao dia. */
  diaristas: string[]
  vezes: number
}

const CARGO = 'Porteiro'

/** A mesma empresa, tantas vezes maior. */
export function criarMundo(vezes: number, quantosClientes: number): Mundo {
  const mundo: Mundo = { clientes: [], postos: [], pessoas: [], diaristas: [], vezes }
  for (let vez = 1; vez <= vezes; vez++) {
    const [k, daVez] = vez === 1 ? ['', ''] : [`${vez}`, ` ${vez}`]
    /** De quem faz plantões, metade trabalha num dia e metade no outro. */
    const empregar = (nomes: readonly string[], postoId: string, jornada: Jornada, cargo = CARGO) => {
      for (const [i, nome] of nomes.entries())
        mundo.pessoas.push({
          ...{ id: nome + k, cargo, jornada, postoId, admissao: '2025-06-02', trocas: new Map() },
          base: somarDias(PRIMEIRO, i % 2),
        })
    }
    for (const [cliente, postos] of Object.entries(CLIENTES).slice(0, quantosClientes)) {
      const clienteId = `c${mundo.clientes.length}`
      mundo.clientes.push({ id: clienteId, nome: cliente + daVez })
      for (const { nome, equipes, ...resto } of postos) {
        const id = `p${mundo.postos.length}`
        const lugares = equipes.map(({ nomes, jornada, cargo = CARGO, pagas }) => ({
          ...{ ...jornada, cargo },
          quantidade: pagas ?? nomes.split(' ').length,
        }))
        mundo.postos.push({ ...resto, id, clienteId, nome: nome + daVez, lugares })
        for (const { nomes, jornada, cargo } of equipes) empregar(nomes.split(' '), id, jornada, cargo)
      }
    }
    for (const { nomes, jornada } of RESERVAS) empregar(nomes.split(' '), '', jornada)
    mundo.diaristas.push(`Tito${k}`)
  }
  return mundo
}

export const ehDiaUtil = (dia: Dia): boolean => diaDaSemana(dia) % 6 > 0 && dia !== FERIADO

export const postoEm = ({ postoId, transferida }: Pessoa, dia: Dia): string =>
  transferida && dia >= transferida.desde ? transferida.postoId : postoId

export function trabalha(pessoa: Pessoa, dia: Dia): boolean {
  const { jornada, base, admissao, ultimoDia, ferias, trocas } = pessoa
  if (dia < admissao || (ultimoDia && dia > ultimoDia) || (ferias && ferias.de <= dia && dia <= ferias.ate))
    return false
  return trocas.get(dia) ?? (jornada.tipo === '5x2' ? ehDiaUtil(dia) : diasEntre(base, dia)! % 2 === 0)
}

/** Quem não vem e não diz nada; quem avisa na véspera; e quem só avisa quando já devia lá estar. */
const COMO_SE_FALTA = ['calada', 'tarde', 'avisada'] as const
type Falta = (typeof COMO_SE_FALTA)[number]

const chaveDaFalta = (id: string, dia: Dia) => `${id} ${dia}`

/** O que acontece a alguns, até este dia. Quem já tem uma história não tem outra. */
export function imaginar(sorte: Sorteio, { pessoas, postos, vezes }: Mundo, ate: Dia) {
  const dias = diasSeguidos(PRIMEIRO, diasEntre(PRIMEIRO, ate)! + 1)
  const noMeio = () => sorte.um(dias.slice(2, -1))
  const comHistoria = new Set<Pessoa>()
  function escolher(serve: (pessoa: Pessoa) => boolean): Pessoa | null {
    const livres = pessoas.filter(um => um.postoId && !comHistoria.has(um) && serve(um))
    if (!livres.length) return null
    const escolhida = sorte.um(livres)
    comHistoria.add(escolhida)
    return escolhida
  }
  const fazPlantoes = ({ jornada }: Pessoa) => jornada.tipo === '12x36'
  const quantas = ({ id }: PostoVivido, { entrada }: Lugar) =>
    pessoas.filter(({ postoId, jornada }) => postoId === id && jornada.entrada === entrada).length

  const entram: Pessoa[] = []
  const transferidas: Pessoa[] = []
  for (const posto of postos)
    for (const lugar of posto.lugares) {
      if (quantas(posto, lugar) >= lugar.quantidade) continue
      if (lugar.tipo === '12x36') {
        const outra = { admissao: noMeio(), base: somarDias(PRIMEIRO, 1), trocas: new Map<Dia, boolean>() }
        entram.push({
          ...outra,
          id: `Lelio${entram.length || ''}`,
          cargo: lugar.cargo,
          jornada: lugar,
          postoId: posto.id,
        })
        continue
      }
      const aMais = postos.filter(um => um.lugares.some(dele => quantas(um, dele) > dele.quantidade))
      const passa = escolher(um => aMais.some(({ id }) => id === um.postoId) && um.jornada.entrada === lugar.entrada)
      if (!passa) continue
      passa.transferida = { desde: noMeio(), postoId: posto.id }
      transferidas.push(passa)
    }

  const deFerias: Pessoa[] = []
  const saem: Pessoa[] = []
  const trocas: { a: Pessoa; b: Pessoa; aDia: Dia; bDia: Dia }[] = []
  for (let vez = 0; vez < vezes; vez++) {
    const descansa = escolher(fazPlantoes)!
    const de = noMeio()
    descansa.ferias = { de, ate: somarDias(de, 29) }
    deFerias.push(descansa)
    const sai = escolher(um => !fazPlantoes(um))!
    sai.ultimoDia = noMeio()
    saem.push(sai)
    const a = escolher(fazPlantoes)!
    const b = escolher(um => um.jornada === a.jornada && um.postoId === a.postoId && um.base !== a.base)
    const [aDia, bDia] = [a, b].map(um => um && dias.slice(4).find(dia => trabalha(um, dia) && sorte.chance(0.3)))
    if (b && aDia && bDia) trocas.push({ a, b, aDia, bDia })
  }

  const faltas = new Map<string, { quem: Pessoa; dia: Dia; como: Falta }>()
  for (let n = 0; n < 4 * vezes; n++) {
    const quem = escolher(() => true)!
    const dia = sorte.um(dias.slice(1).filter(um => trabalha(quem, um)))
    faltas.set(chaveDaFalta(quem.id, dia), { quem, dia, como: COMO_SE_FALTA[n % COMO_SE_FALTA.length]! })
  }
  pessoas.push(...entram)
  const faltou = (id: string, dia: Dia) => faltas.has(chaveDaFalta(id, dia))
  return { deFerias, saem, transferidas, entram, trocas, faltas: [...faltas.values()], faltou }
}
export type Historia = ReturnType<typeof imaginar>
