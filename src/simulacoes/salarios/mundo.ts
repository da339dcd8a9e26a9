import { type Dia, diaDaSemana, diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { conforme } from '../mundos'

/*
 * As vidas de quem trabalha numa empresa comum: o que aconteceu a cada um, dia a dia, e quando o escritório o soube. Não sabe de
 * salários devidos, nem do sistema: serve a qualquer verdade que se queira tirar delas.
 */

/** O que passa a valer num dia, e o dia em que o escritório o sabe: às vezes, meses depois. */
export interface Fato<T> {
  desde: Dia
  sabe: Dia
  valor: T
  /** O aumento que vem do acordo da categoria, com efeito desde trás. */
  acordo?: true
}

export interface Posto {
  id: string
  /** O posto em que fica, quando tem mais de um turno por dia. */
  onde?: string
  tipoJornada: '5x2' | '6x1' | '5x1' | '4x2' | '12x36' | '24x72'
  horaEntrada: string
  horaSaida: string
  /** Quem trabalha nele recebe periculosidade. */
  perigoso?: true
  /** Não fecha nos feriados, e quem está escalado vem. */
  abreNoFeriado?: true
}

export interface Turno {
  dia: Dia
  postoId: string
  entrada: number
  /** Só quem tem horário comercial o bate. */
  almoco?: [saida: number, retorno: number]
  saida: number
  esqueceuASaida?: true
  /** O telefone esteve sem sinal: só neste dia se soube do turno. */
  chega?: Dia
  /** No lugar de quem não veio, num dia de folga. */
  cobre?: string
}

export interface Ausencia {
  de: Dia
  ate: Dia
  /** O papel que trouxe; sem ele, faltou. */
  atestado?: { sabe: Dia; doenca?: number }
}

export interface Descanso {
  inicio: Dia
  dias: number
  vendidos: number
  adianta13: boolean
}

export interface Saida {
  dia: Dia
  motivo: 'pedido-demissao' | 'sem-justa-causa'
  /** O dia em que se deu o aviso que se trabalhou; sem ele, foi indenizado. */
  aviso?: Dia
}

/** O dia de folga que se trabalhou no lugar de outro. */
export interface Troca {
  trabalha: Dia
  folga: Dia
}

export interface Vida {
  id: string
  cargo: Cargo
  admissao: Dia
  /** Às vezes já trabalha há dias quando lhe fazem a ficha: até aí, não tem onde bater. */
  registrada: Dia
  saida?: Saida
  /** O começo das 36 horas de quem faz plantões. */
  diaBase: Dia
  salario: Fato<number>[]
  posto: Fato<Posto>[]
  periculosidade: Fato<boolean>[]
  ausencias: Ausencia[]
  /** O começo do ano de trabalho mais antigo de que ainda não tirou férias. */
  feriasDesde: Dia
  ferias: Descanso[]
  turnos: Turno[]
  trocas?: Troca[]
}

/** O que cada convenção paga de adicionais, por cento; ao porteiro, que não tem nenhuma, paga-se o que diz a lei. */
export const CARGOS = {
  Porteiro: { extra: 50, domFer: 100, noturno: 20 },
  Vigilante: { categoria: 'Vigilância patrimonial', extra: 60, domFer: 100, noturno: 25 },
  'Auxiliar de limpeza': { categoria: 'Asseio e conservação', extra: 50, domFer: 120, noturno: 35 },
} as const
export type Cargo = keyof typeof CARGOS

/** Os dias seguidos de trabalho, e os de todo o ciclo. */
export const CICLOS: Partial<Record<Posto['tipoJornada'], readonly [number, number]>> = {
  '12x36': [1, 2],
  '24x72': [1, 4],
  '5x1': [5, 6],
  '4x2': [4, 6],
}
export const ehPlantao = ({ tipoJornada }: Posto) => tipoJornada === '12x36' || tipoJornada === '24x72'

/** Quanto se deve num dia de trabalho, sem o intervalo. */
export function previstoEm(
  { horaEntrada, horaSaida }: Pick<Posto, 'horaEntrada' | 'horaSaida'>,
  intervalo = 60,
): number {
  const [de, ate] = [horaEntrada, horaSaida].map(hora => Number(hora.slice(0, 2)) * 60 + Number(hora.slice(3))) as [
    number,
    number,
  ]
  return (ate > de ? ate - de : ate - de + 1440) - intervalo
}

/** O feriado que se trabalhou: nas outras escalas, só o 12x36 já o traz compensado. */
export const feriadoTrabalhado = (posto: Posto, dia: Dia) => posto.tipoJornada !== '12x36' && FERIADOS.includes(dia)

const DE_OUTRAS_ESCALAS: readonly Posto[] = [
  { id: 'escola', tipoJornada: '6x1', horaEntrada: '07:00', horaSaida: '15:20' },
  { id: 'mercado', tipoJornada: '6x1', horaEntrada: '13:40', horaSaida: '22:00', abreNoFeriado: true },
  { id: 'hospital', tipoJornada: '5x1', horaEntrada: '06:00', horaSaida: '14:20', abreNoFeriado: true },
  {
    id: 'hospital-noite',
    onde: 'hospital',
    tipoJornada: '5x1',
    horaEntrada: '22:00',
    horaSaida: '06:20',
    abreNoFeriado: true,
  },
  { id: 'fabrica', tipoJornada: '4x2', horaEntrada: '06:00', horaSaida: '16:00', perigoso: true },
  { id: 'patio', tipoJornada: '4x2', horaEntrada: '08:00', horaSaida: '18:00' },
  { id: 'usina', tipoJornada: '24x72', horaEntrada: '07:00', horaSaida: '07:00', abreNoFeriado: true },
  { id: 'represa', tipoJornada: '24x72', horaEntrada: '19:00', horaSaida: '19:00', abreNoFeriado: true },
]

export const POSTOS: readonly Posto[] = [
  ...conforme([], DE_OUTRAS_ESCALAS),
  { id: 'recepcao', tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' },
  { id: 'portaria-dia', tipoJornada: '12x36', horaEntrada: '07:00', horaSaida: '19:00' },
  { id: 'portaria-noite', tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00' },
  { id: 'limpeza', tipoJornada: '5x2', horaEntrada: '07:00', horaSaida: '16:00' },
  { id: 'banco', tipoJornada: '5x2', horaEntrada: '09:00', horaSaida: '18:00', perigoso: true },
  { id: 'deposito-noite', tipoJornada: '12x36', horaEntrada: '19:00', horaSaida: '07:00', perigoso: true },
]

/** Dois turnos do mesmo posto são duas vagas. */
export const ondeFica = (vaga: string): string => POSTOS.find(({ id }) => id === vaga)?.onde ?? vaga

export const FERIADOS: readonly Dia[] = [
  ...['01-01', '04-03', '04-21', '05-01', '09-07', '10-12', '11-02', '11-15', '11-20', '12-25'].map(
    dia => `2026-${dia}`,
  ),
  ...['01-01', '03-26', '04-21', '05-01'].map(dia => `2027-${dia}`),
]

const MINUTO = 60_000
const instante = (dia: Dia, hora: string) => Date.parse(`${dia}T${hora}:00-03:00`)

export const naData = <T>(fatos: readonly Fato<T>[], dia: Dia, sabidoAte: Dia = '9999'): T =>
  (fatos.findLast(({ desde, sabe }) => desde <= dia && sabe <= sabidoAte) ?? fatos[0]!).valor

export const fimDe = ({ inicio, dias }: Descanso): Dia => somarDias(inicio, dias - 1)

export const bancoAberto = (dia: Dia): Dia =>
  diaDaSemana(dia) % 6 && !FERIADOS.includes(dia) ? dia : bancoAberto(somarDias(dia, -1))

/** Até quando se paga o termo de quem saiu. */
export const prazoDoAcerto = ({ dia }: Pick<Saida, 'dia'>): Dia => bancoAberto(somarDias(dia, 10))

export const deFerias = ({ ferias }: Pick<Vida, 'ferias'>, dia: Dia): boolean =>
  ferias.some(umas => umas.inicio <= dia && dia <= fimDe(umas))

export const noContrato = ({ admissao, saida }: { admissao: Dia; saida?: { dia: Dia } }, dia: Dia): boolean =>
  admissao <= dia && (!saida || dia <= saida.dia)

export const ausenteEm = ({ ausencias }: Vida, dia: Dia) => ausencias.some(({ de, ate }) => de <= dia && dia <= ate)

function trabalhaPelaEscala({ posto, diaBase }: Vida, dia: Dia): boolean {
  const { tipoJornada, abreNoFeriado } = naData(posto, dia)
  if (tipoJornada !== '12x36' && !abreNoFeriado && FERIADOS.includes(dia)) return false
  const ciclo = CICLOS[tipoJornada]
  if (!ciclo) return tipoJornada === '6x1' ? diaDaSemana(dia) > 0 : diaDaSemana(dia) % 6 > 0
  const [trabalha, dias] = ciclo
  return ((diasEntre(diaBase, dia)! % dias) + dias) % dias < trabalha
}

export function trabalhaNoDia(vida: Vida, dia: Dia): boolean {
  if (!noContrato(vida, dia) || deFerias(vida, dia)) return false
  const troca = vida.trocas?.find(({ trabalha, folga }) => trabalha === dia || folga === dia)
  return troca ? troca.trabalha === dia : trabalhaPelaEscala(vida, dia)
}

function turnoDoDia(sorte: Sorteio, posto: Posto, dia: Dia, { imprevistos, certo }: Pedido): Turno {
  const { id: postoId, horaEntrada, horaSaida } = posto
  const perto = (minutos: number) => sorte.inteiro(-minutos, minutos) * MINUTO
  const entrada = instante(dia, horaEntrada)
  const saida = instante(horaSaida > horaEntrada ? dia : somarDias(dia, 1), horaSaida)
  const meio = entrada + 240 * MINUTO + perto(5)
  const turno: Turno = {
    ...{ dia, postoId, entrada: entrada + perto(4), saida },
    ...(!ehPlantao(posto) && { almoco: [meio, meio + 60 * MINUTO + perto(3)] }),
  }
  if (!certo && sorte.chance(0.01)) return { ...turno, esqueceuASaida: true }
  const aMais = sorte.chance(conforme(0.05, 0.08)) ? sorte.inteiro(30, 110) * MINUTO : 0
  const semSinal = !certo && imprevistos && sorte.chance(0.003) && { chega: somarDias(dia, sorte.inteiro(2, 40)) }
  return { ...turno, ...semSinal, saida: saida + perto(4) + aMais }
}

const DIA = 1440 * MINUTO

/** O mesmo turno, feito noutro dia. */
export function noutroDia(turno: Turno, dia: Dia): Turno {
  const depois = diasEntre(turno.dia, dia)! * DIA
  const { entrada, saida, almoco } = turno
  return {
    ...{ ...turno, dia, entrada: entrada + depois, saida: saida + depois },
    ...(almoco && { almoco: [almoco[0] + depois, almoco[1] + depois] }),
  }
}

interface Pedido {
  de: Dia
  ate: Dia
  quantas: number
  /** Também o que raramente se sabe a tempo: outro posto, um adicional, o telefone sem sinal. */
  imprevistos?: true
  /** As férias só se marcam quando a lei aperta, e às vezes já depois. */
  feriasNoLimite?: true
  /** Sem esquecimentos nem falta de sinal. */
  certo?: true
}

/** Quando o escritório ouve falar do que aconteceu: quase sempre logo, e às vezes com a folha já paga. */
const quandoSabe = (sorte: Sorteio, dia: Dia): Dia =>
  somarDias(dia, sorte.chance(conforme(0.7, 0.6)) ? sorte.inteiro(0, 2) : sorte.inteiro(10, 60))

/** De quem sai, sabe-se tudo até sair. */
const antesDeSair = ({ saida }: Vida, dia: Dia): Dia => (saida && dia > saida.dia ? saida.dia : dia)

/** O que se escreve na escala de alguém espera pela ficha dele, e faz-se antes de ele sair. */
export const comEscala = (vida: Vida, dia: Dia): Dia => [vida.registrada, antesDeSair(vida, dia)].sort()[1]!

const DOENCA_COMPRIDA = 0

/** Meses de cama: o INSS paga os dias que passam dos quinze da empresa. */
function afastamentoComprido(sorte: Sorteio, vida: Vida, de: Dia): Ausencia | null {
  const ate = somarDias(de, sorte.inteiro(16, 50))
  const livre =
    noContrato(vida, somarDias(ate, 5)) && !vida.ferias.some(umas => umas.inicio <= ate && fimDe(umas) >= de)
  const sabe = antesDeSair(vida, somarDias(de, sorte.chance(0.7) ? 2 : sorte.inteiro(10, 50)))
  return livre ? { de, ate, atestado: { sabe, doenca: DOENCA_COMPRIDA } } : null
}

const PARTES_DAS_FERIAS = [[30], [30], [20], [15, 15], [14, 8, 8], [14, 10, 6]]

/** O último dia em que ainda não se devem em dobro as do ano que começou nesse. */
export const fimDoPrazo = (desde: Dia): Dia => somarDias(somarMeses(desde, 24), -1)

export const podemComecar = (dia: Dia) =>
  diaDaSemana(dia) === 1 && [0, 1, 2].every(depois => !FERIADOS.includes(somarDias(dia, depois)))

function feriasNoLimite(sorte: Sorteio, desde: Dia, { de, ate }: Pedido): Descanso[] {
  let inicio = somarDias(fimDoPrazo(desde), sorte.um([0, 0, 0, 14, 50]) - 29)
  while (!podemComecar(inicio)) inicio = somarDias(inicio, -1)
  const umas = { inicio, dias: 30, vendidos: 0, adianta13: false }
  return inicio < somarDias(de, 35) || fimDe(umas) > ate ? [] : [umas]
}

/** Começam numa segunda-feira, com dois dias sem feriado, e acabam antes de a empresa as dever em dobro. */
function feriasDoAno(sorte: Sorteio, desde: Dia, { de, ate }: Pedido): Descanso[] {
  const ferias: Descanso[] = []
  const [primeiro, ultimo] = [
    [somarMeses(desde, 12), somarDias(de, 35)].sort()[1]!,
    [fimDoPrazo(desde), ate].sort()[0]!,
  ]
  let livre = somarDias(primeiro, sorte.inteiro(0, Math.max(0, diasEntre(primeiro, ultimo)! - 60)))
  for (const dias of sorte.um(PARTES_DAS_FERIAS)) {
    while (!podemComecar(livre)) livre = somarDias(livre, 1)
    // Depois de paga a primeira parcela, já não há o que adiantar nesse ano.
    const podeAdiantar = !ferias.length && (livre < '2026-11-20' || livre >= '2027')
    const umas = { inicio: livre, dias, vendidos: dias === 20 ? 10 : 0, adianta13: podeAdiantar && sorte.chance(0.2) }
    if (fimDe(umas) > ultimo) break
    ferias.push(umas)
    livre = somarDias(livre, dias + sorte.inteiro(20, 60))
  }
  return ferias
}

function saidaDoAno(sorte: Sorteio, { de, ate }: Pedido): Saida | undefined {
  const dias = diasEntre(de, ate)!
  if (!sorte.chance(dias / conforme(1500, 700))) return undefined
  const dia = somarDias(de, sorte.inteiro(20, dias - 5))
  const motivo = sorte.um(['pedido-demissao', 'sem-justa-causa'] as const)
  const trabalhado = motivo === 'pedido-demissao' || sorte.chance(0.3)
  return { dia, motivo, ...(trabalhado && { aviso: somarDias(dia, -30) }) }
}

/** Cada dia de trabalho: vem, falta, ou adoece. */
function viverOsDias(sorte: Sorteio, vida: Vida, pedido: Pedido): void {
  const { imprevistos } = pedido
  for (let dia = pedido.de; dia <= pedido.ate; dia = somarDias(dia, 1)) {
    if (dia < vida.registrada || !trabalhaNoDia(vida, dia) || ausenteEm(vida, dia)) continue
    const noFeriado = feriadoTrabalhado(naData(vida.posto, dia), dia)
    // Quem se escala para um feriado vem, e diz-se logo.
    const deMil = noFeriado ? 500 : sorte.inteiro(1, 1000)
    const comprido = imprevistos && deMil > 998 && sorte.chance(0.2) && afastamentoComprido(sorte, vida, dia)
    if (comprido) vida.ausencias.push(comprido)
    else if (deMil <= conforme(6, 8)) vida.ausencias.push({ de: dia, ate: dia })
    else if (deMil <= conforme(12, 24)) {
      const ate = somarDias(dia, sorte.inteiro(0, 4))
      const sabe = antesDeSair(vida, quandoSabe(sorte, somarDias(ate, 1)))
      const atestado = { sabe, ...(imprevistos && { doenca: sorte.inteiro(1, 3) }) }
      vida.ausencias.push({ de: dia, ate, atestado })
    } else {
      const posto = naData(vida.posto, dia)
      const { esqueceuASaida, ...turno } = turnoDoDia(
        sorte,
        posto,
        dia,
        noFeriado ? { ...pedido, certo: true } : pedido,
      )
      // A saída esquecida digita-se pela escala: só se ela já for a do posto em que se está.
      const sabeSeAEscala = naData(vida.posto, dia, somarDias(dia, 2)) === posto
      vida.turnos.push({ ...turno, ...(esqueceuASaida && sabeSeAEscala && { esqueceuASaida }) })
    }
  }
}

function umaVida(sorte: Sorteio, i: number, pedido: Pedido): Vida {
  const { de, ate } = pedido
  const dias = diasEntre(de, ate)!
  const nova = i > 3 && sorte.chance(dias / 2000)
  const admissao = somarDias(de, nova ? sorte.inteiro(1, dias - 10) : -sorte.inteiro(200, 900))
  const tarda = nova && pedido.imprevistos && sorte.chance(0.5)
  const feriasDesde = somarMeses(admissao, Math.max(0, Math.floor(diasEntre(admissao, de)! / 365.3) - 1) * 12)
  const noComeco = <T>(valor: T): Fato<T>[] => [{ desde: admissao, sabe: admissao, valor }]
  const vida: Vida = {
    id: `pessoa-${String(i + 1).padStart(2, '0')}`,
    admissao,
    registrada: somarDias(admissao, tarda ? sorte.inteiro(1, 9) : -1),
    cargo: conforme('Porteiro', i % 3 ? 'Vigilante' : 'Auxiliar de limpeza'),
    diaBase: somarDias(de, sorte.inteiro(0, conforme(1, 5))),
    salario: noComeco(sorte.inteiro(17, 60) * 100_00),
    posto: noComeco(POSTOS[i % POSTOS.length]!),
    periculosidade: noComeco(sorte.chance(0.1)),
    ausencias: [],
    feriasDesde,
    ferias: nova ? [] : (pedido.feriasNoLimite ? feriasNoLimite : feriasDoAno)(sorte, feriasDesde, pedido),
    turnos: [],
  }
  const saida = nova ? undefined : saidaDoAno(sorte, pedido)
  if (saida) {
    vida.saida = saida
    vida.ferias = vida.ferias.filter(umas => fimDe(umas) < somarDias(saida.dia, -32))
  }
  const primeiro = [de, admissao, vida.registrada].sort().at(-1)!
  /** O que mudou no ano, se mudou. */
  const mudou = <T>(fatos: Fato<T>[], porAno: number, valor: () => T, sabe = (dia: Dia) => dia) => {
    if (!sorte.chance((porAno * dias) / 365)) return
    const desde = somarDias(primeiro, sorte.inteiro(1, diasEntre(primeiro, ate)!))
    if (noContrato(vida, somarDias(desde, 3)))
      fatos.push({ desde, sabe: antesDeSair(vida, sabe(desde)), valor: valor() })
  }
  const tarde = (dia: Dia) => quandoSabe(sorte, dia)
  const { valor: salario } = vida.salario[0]!
  mudou(vida.salario, 0.9, () => Math.round(salario * (1 + sorte.inteiro(4, 20) / 100)), tarde)
  const [, aumento] = vida.salario
  if (pedido.imprevistos && aumento) {
    if (aumento.sabe > aumento.desde && sorte.chance(0.5)) aumento.acordo = true
    const desde = somarDias(aumento.sabe, sorte.inteiro(5, 120))
    const valor = Math.round(aumento.valor * 1.05)
    if (sorte.chance(0.5) && desde < ate && noContrato(vida, somarDias(desde, 3)))
      vida.salario.push({ desde, sabe: antesDeSair(vida, tarde(desde)), valor })
  }
  const comPericulosidade = vida.periculosidade[0]!.valor
  const talvezTarde = pedido.imprevistos && tarde
  // O que se pagou a mais por um adicional que já tinha acabado combina-se com a pessoa: ninguém o desconta sem isso.
  const porAno = pedido.imprevistos && comPericulosidade ? 0 : 0.2
  mudou(vida.periculosidade, porAno, () => !comPericulosidade, talvezTarde)
  const { tipoJornada, perigoso } = vida.posto[0]!.valor
  const parecidos = POSTOS.filter(posto => posto.tipoJornada === tipoJornada)
  // Da noite para a manhã, trabalharia as duas no mesmo dia.
  const daNoiteParaAManha = vida.posto[0]!.valor.id === 'hospital-noite'
  mudou(
    vida.posto,
    daNoiteParaAManha ? 0 : conforme(0.3, 0.6),
    () => sorte.um(parecidos),
    perigoso ? undefined : talvezTarde,
  )
  // Quem passa a outra jornada diz-se logo: no dia seguinte já ninguém sabe quando vem.
  const deDia = POSTOS.filter(({ horaEntrada, tipoJornada }) => horaEntrada < '12' && tipoJornada !== '24x72')
  if (pedido.imprevistos && vida.posto.length === 1 && deDia.includes(vida.posto[0]!.valor))
    mudou(vida.posto, conforme(0.2, 0.4), () => sorte.um(deDia))

  viverOsDias(sorte, vida, { ...pedido, de: primeiro })
  return vida
}

/** No primeiro dia de quem adoece num plantão, vem às vezes um colega do mesmo posto que estava de folga. */
function cobrirQuemFaltou(sorte: Sorteio, vidas: readonly Vida[], pedido: Pedido): void {
  for (const { id, ausencias, posto } of vidas)
    for (const { de: dia, atestado } of ausencias) {
      const onde = naData(posto, dia)
      if (!atestado || onde.tipoJornada !== '12x36' || dia > pedido.ate || !sorte.chance(conforme(0.5, 1))) continue
      const perto = [-2, -1, 0, 1, 2].map(dias => somarDias(dia, dias))
      const colega = vidas.find(
        vida =>
          naData(vida.posto, dia).id === onde.id &&
          naData(vida.posto, dia, dia).id === onde.id &&
          perto.every(um => noContrato(vida, um) && !deFerias(vida, um) && !ausenteEm(vida, um)) &&
          perto[0]! >= vida.registrada &&
          !trabalhaNoDia(vida, dia) &&
          !vida.turnos.some(({ dia: outro, cobre }) => cobre && perto.includes(outro)),
      )
      const { esqueceuASaida: _, ...turno } = turnoDoDia(sorte, onde, dia, { ...pedido, imprevistos: undefined })
      colega?.turnos.push({ ...turno, cobre: id })
    }
}

export function criarVidas(sorte: Sorteio, pedido: Pedido): Vida[] {
  const vidas = Array.from({ length: pedido.quantas }, (_, i) => umaVida(sorte, i, pedido))
  if (pedido.imprevistos) cobrirQuemFaltou(sorte, vidas, pedido)
  return vidas
}
