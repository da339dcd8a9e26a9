import { type Dia, diaDaSemana, diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { type Descanso, FERIADOS, fimDe, fimDoPrazo, noContrato, podemComecar } from '../salarios/mundo'

/*
 * Três condomínios, cada um com o seu CNPJ, que empregam a sua própria gente. Não vendem nada a ninguém: não há contrato, nem fatura.
 * Só o que aconteceu.
 */

export interface Papel {
  cargo: string
  setor: string
  vinculo?: 'Jovem Aprendiz'
  tipoJornada: '12x36' | '5x2' | '6x1' | 'Escala Especial'
  horaEntrada: string
  horaSaida: string
  /** Minutos de intervalo; no plantão ninguém o bate. */
  intervaloMin: number
  /** Os dias da semana em que não vem. */
  diasFolga: readonly number[]
  /** Só de quem faz menos de 44 horas por semana. */
  divisor?: number
  salario: readonly [number, number]
}

const PORTEIRO: Omit<Papel, 'horaEntrada' | 'horaSaida'> = {
  ...{ cargo: 'Porteiro', setor: 'portaria', tipoJornada: '12x36', intervaloMin: 60, diasFolga: [] },
  salario: [1900, 2500],
}
type NomeDoPapel = 'porteiro-dia' | 'porteiro-noite' | 'faxineira' | 'zelador' | 'jardineiro' | 'aprendiz'
const PAPEIS: Record<NomeDoPapel, Papel> = {
  'porteiro-dia': { ...PORTEIRO, horaEntrada: '07:00', horaSaida: '19:00' },
  'porteiro-noite': { ...PORTEIRO, horaEntrada: '19:00', horaSaida: '07:00' },
  faxineira: {
    ...{ cargo: 'Auxiliar de limpeza', setor: 'limpeza', tipoJornada: '5x2', diasFolga: [0, 6] },
    ...{ horaEntrada: '07:00', horaSaida: '16:00', intervaloMin: 60, salario: [1750, 2100] },
  },
  zelador: {
    ...{ cargo: 'Zelador', setor: 'zeladoria', tipoJornada: '6x1', diasFolga: [0] },
    ...{ horaEntrada: '07:00', horaSaida: '15:20', intervaloMin: 60, salario: [2600, 3600] },
  },
  jardineiro: {
    ...{ cargo: 'Jardineiro', setor: 'jardim', tipoJornada: 'Escala Especial', diasFolga: [0, 2, 4, 6] },
    ...{ horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60, divisor: 120, salario: [1000, 1300] },
  },
  aprendiz: {
    ...{ cargo: 'Auxiliar administrativo', setor: 'zeladoria', vinculo: 'Jovem Aprendiz' },
    ...{ tipoJornada: 'Escala Especial', diasFolga: [0, 5, 6], horaEntrada: '08:00', horaSaida: '12:00' },
    ...{ intervaloMin: 0, divisor: 80, salario: [800, 900] },
  },
}

/** Cada dupla reveza-se. */
const PORTARIA = ['porteiro-dia', 'porteiro-dia', 'porteiro-noite', 'porteiro-noite'] as const
const QUADRO: Readonly<Record<string, readonly NomeDoPapel[]>> = {
  a: [...PORTARIA, 'faxineira', 'zelador', 'jardineiro', 'aprendiz'],
  b: [...PORTARIA, 'faxineira'],
  c: ['zelador', 'jardineiro'],
}
export const CONDOMINIOS = Object.keys(QUADRO)
export const CARGOS = [...new Set(Object.values(PAPEIS).map(({ cargo }) => cargo))]

interface Turno {
  dia: Dia
  entrada: number
  saida: number
  almoco?: [saida: number, retorno: number]
}

interface Dias {
  de: Dia
  ate: Dia
}

export interface Gente {
  id: string
  condominio: string
  papel: Papel
  nasceu: Dia
  admissao: Dia
  /** Antes e depois do aumento de maio. */
  salario: readonly [number, number]
  /** No 12x36, um dia em que trabalha. */
  diaBase: Dia
  feriasDesde: Dia
  ferias: Descanso[]
  /** De cama, tantos dias que o INSS paga os últimos. */
  doente?: Dias
  atestados: Dias[]
  faltas: Dia[]
  saida?: { dia: Dia; motivo: 'pedido-demissao' | 'morte-do-empregado' | 'sem-justa-causa' | 'termino-experiencia' }
  turnos: Turno[]
}

/** O diarista que vem no lugar de um porteiro. */
interface Diaria {
  dia: Dia
  quem: string
  noLugarDe: Gente
}

export const AUMENTO: Dia = '2026-05-01'
export const salarioEm = ({ salario }: Gente, dia: Dia) => salario[dia >= AUMENTO ? 1 : 0]
export const postoDe = ({ condominio, papel }: Gente) => `${condominio}-${papel.setor}`
export const deFerias = ({ ferias }: Gente, dia: Dia) => ferias.some(umas => umas.inicio <= dia && dia <= fimDe(umas))
const dentro = (dia: Dia, { de, ate }: Dias) => de <= dia && dia <= ate
export const papeisDe = ({ doente, atestados }: Gente) => (doente ? [...atestados, doente] : atestados)
const doenteEm = (um: Gente, dia: Dia) => papeisDe(um).some(papel => dentro(dia, papel))

export function escalado({ papel, diaBase }: Gente, dia: Dia): boolean {
  if (papel.tipoJornada === '12x36') return Math.abs(diasEntre(diaBase, dia)!) % 2 === 0
  return !papel.diasFolga.includes(diaDaSemana(dia)) && !FERIADOS.includes(dia)
}

const MINUTO = 60_000

function turnoDe(sorte: Sorteio, { papel }: Gente, dia: Dia): Turno {
  const perto = (minutos: number) => sorte.inteiro(-minutos, minutos) * MINUTO
  const instante = (quando: Dia, hora: string) => Date.parse(`${quando}T${hora}:00-03:00`)
  const { horaEntrada, horaSaida } = papel
  const entrada = instante(dia, horaEntrada)
  const saida = instante(horaSaida > horaEntrada ? dia : somarDias(dia, 1), horaSaida)
  const aMais = !papel.vinculo && sorte.chance(0.06) ? sorte.inteiro(30, 110) * MINUTO : 0
  const meio = entrada + 240 * MINUTO + perto(5)
  const bateOAlmoco = papel.tipoJornada !== '12x36' && papel.intervaloMin > 0
  return {
    ...{ dia, entrada: entrada + perto(4), saida: saida + perto(4) + aMais },
    ...(bateOAlmoco && { almoco: [meio, meio + 60 * MINUTO + perto(3)] }),
  }
}

/** Em cada ano alguém morre, alguém larga tudo, um aprendiz acaba, e outro fica meses de cama. */
function marcarOAno(sorte: Sorteio, gente: readonly Gente[], { de, ate }: Dias) {
  const livres = [...gente]
  const tirar = (aprendiz: boolean) => {
    const um = sorte.um(livres.filter(({ papel }) => !!papel.vinculo === aprendiz))
    livres.splice(livres.indexOf(um), 1)
    return um
  }
  const diaEntre = (a: number, b: number) => somarDias(de, sorte.inteiro(a, b))
  tirar(false).saida = { dia: diaEntre(70, 320), motivo: 'morte-do-empregado' }
  tirar(false).saida = { dia: diaEntre(70, 320), motivo: 'pedido-demissao' }
  if (sorte.chance(0.5)) tirar(false).saida = { dia: diaEntre(70, 320), motivo: 'sem-justa-causa' }
  if (sorte.chance(0.6)) tirar(true).saida = { dia: diaEntre(120, 300), motivo: 'termino-experiencia' }
  const cai = diaEntre(20, 260)
  tirar(false).doente = { de: cai, ate: somarDias(cai, sorte.inteiro(25, 90)) }

  for (const { feriasDesde, doente, saida, ferias } of gente) {
    const limite = fimDoPrazo(feriasDesde)
    let inicio = [somarDias(de, 40 + sorte.inteiro(0, 200)), somarMeses(feriasDesde, 12)].sort()[1]!
    if (inicio > limite) inicio = somarDias(de, 40)
    while (!podemComecar(inicio)) inicio = somarDias(inicio, 1)
    const [dias, vendidos] = sorte.chance(0.5) ? [20, 10] : [30, 0]
    const umas = { inicio, dias, vendidos, adianta13: sorte.chance(0.3) }
    const fim = fimDe(umas)
    const perto = doente && doente.de <= somarDias(fim, 5) && doente.ate >= somarDias(inicio, -5)
    if (fim <= limite && fim < ate && !perto && (!saida || somarDias(saida.dia, -35) > fim)) ferias.push(umas)
  }
}

function viverOsDias(sorte: Sorteio, um: Gente, { de, ate }: Dias) {
  for (let dia = de; dia <= ate; dia = somarDias(dia, 1)) {
    if (!noContrato(um, dia) || deFerias(um, dia) || !escalado(um, dia) || doenteEm(um, dia)) continue
    const mil = um.saida && diasEntre(dia, um.saida.dia)! < 6 ? 500 : sorte.inteiro(1, 1000)
    if (mil <= 6) um.faltas.push(dia)
    else if (mil <= 14) um.atestados.push({ de: dia, ate: somarDias(dia, sorte.inteiro(0, 2)) })
    else um.turnos.push(turnoDe(sorte, um, dia))
  }
  for (const papel of um.atestados) {
    const sobra = () =>
      deFerias(um, papel.ate) || (um.doente && dentro(papel.ate, um.doente)) || !noContrato(um, papel.ate)
    while (papel.ate > papel.de && sobra()) papel.ate = somarDias(papel.ate, -1)
  }
  // Um atestado colado à doença comprida é, para quem o lança, o começo dela.
  um.atestados = um.atestados.filter(papel => {
    const colado = !!um.doente && papel.de < um.doente.de && somarDias(papel.ate, 1) >= um.doente.de
    if (colado) um.doente!.de = papel.de
    return !colado
  })
}

export function criarCondominios(sorte: Sorteio, periodo: Dias) {
  const { de, ate } = periodo
  const gente = Object.entries(QUADRO).flatMap(([condominio, papeis]) =>
    papeis.map((nome, i): Gente => {
      const papel: Papel = PAPEIS[nome]
      const admissao = somarDias(de, -(papel.vinculo ? sorte.inteiro(120, 300) : sorte.inteiro(400, 1500)))
      const salario = sorte.inteiro(...papel.salario) * 100
      const anos = Math.floor(diasEntre(admissao, de)! / 365.3)
      return {
        ...{ id: `${condominio}${i + 1}-${nome}`, condominio, papel, admissao },
        salario: [salario, Math.round(salario * 1.055)],
        nasceu: papel.vinculo ? '2008-03-10' : '1985-02-11',
        diaBase: somarDias(de, i % 2),
        feriasDesde: somarMeses(admissao, Math.max(0, anos - 1) * 12),
        ...{ ferias: [], atestados: [], faltas: [], turnos: [] },
      }
    }),
  )
  if (diasEntre(de, ate)! > 200) marcarOAno(sorte, gente, periodo)
  for (const um of gente) viverOsDias(sorte, um, periodo)

  const diarias: Diaria[] = []
  for (const noLugarDe of gente)
    for (const { de: dia } of noLugarDe.papel.setor === 'portaria' ? noLugarDe.atestados : []) {
      const livre = diarias.every(outra => Math.abs(diasEntre(outra.dia, dia)!) > 1)
      if (dia > somarDias(de, 3) && livre && sorte.chance(0.7))
        diarias.push({ dia, quem: `diarista-${(diarias.length % 4) + 1}`, noLugarDe })
    }
  return { gente, diarias }
}
