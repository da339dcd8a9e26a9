import {
  type Dia,
  diaDaSemana,
  diasDoMes,
  type Mes,
  mesesEntre,
  proximaCompetencia,
  somarDias,
  somarMeses,
} from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { DE_2026, feriasComFaltas, feriasNaSaida, inssDe, irrfDe, type Tabelas } from './leis'
import { type Descanso, fimDe } from './mundo'

/* O que se deve a alguém em cada pagamento, pela conta mais simples. Só muda de uns para os outros o que ganham. */

const TRINTA = Array.from({ length: 30 }, (_, i) => i + 1)

interface NoContrato {
  admissao: Dia
  saida?: { dia: Dia }
}

/** Um mês são trinta avos. Os de férias contam-se em dias, e não em avos: trinta dias num mês de 31 deixam zero. */
export function avosDoMes(
  { admissao, saida }: NoContrato,
  mes: Mes,
  deFerias: (dia: Dia) => boolean,
  noInss: (dia: Dia) => boolean = () => false,
) {
  const dias = diasDoMes(mes)
  const ultimo = dias.at(-1)!
  const ate = saida?.dia.startsWith(mes) && saida.dia < ultimo ? Number(saida.dia.slice(8)) : 30
  const de = admissao.startsWith(mes) ? Math.min(30, Number(admissao.slice(8))) : 1
  const avos = TRINTA.filter(avo => de <= avo && avo <= ate)
  const diaDo = (avo: number) => (avo === 30 ? ultimo : (dias[avo - 1] ?? ultimo))
  const ferias = Math.min(avos.length, dias.filter(deFerias).length)
  const inss = avos.filter(avo => noInss(diaDo(avo)) && !(avo === 30 && !dias.slice(29).every(noInss))).length
  // As férias que só começam no dia 31 não tiram a média de nenhum dia trabalhado.
  const trabalhados = avos.filter(avo => !deFerias(dias[avo - 1] ?? ultimo) && !noInss(diaDo(avo)))
  const contam = trabalhados.length ? trabalhados : avos
  return {
    ferias,
    inss,
    pagos: Math.max(0, avos.length - ferias - inss),
    /** O que valeu por mês nos dias que se pagam. */
    media: (valor: (dia: Dia) => number) => somaDe(contam, avo => valor(diaDo(avo))) / contam.length,
  }
}

/** O repouso que as horas a mais pagam. */
export function repousoDe(horas: number, mes: Mes, ehFeriado: (dia: Dia) => boolean, doze36 = false): number {
  const dias = diasDoMes(mes)
  const repousos = dias.filter(dia => diaDaSemana(dia) === 0 || ehFeriado(dia)).length
  return (horas / ((doze36 || mes < '2026-11' ? 30 : dias.length) - repousos)) * repousos
}

interface Ganhos {
  total: number
  /** De um mês inteiro: é por ele que se paga cada hora, e se desconta cada dia. */
  porMes: number
  /** As que contam na média, sem o repouso. */
  horas: number
  soNoFgts?: number
}

interface DaMedia {
  /** O dia em que valem, e o que então se ganha por mês. */
  dia: Dia
  porMes: number
  sabidoAte: Dia
  fechado: (mes: Mes) => boolean
}

/** As de cada mês, pelo que já se tinha publicado num dia. */
export type TabelasEm = (mes: Mes, hoje: Dia) => Tabelas

interface Alguem<G extends Ganhos> extends NoContrato {
  /** O começo do ano de trabalho mais antigo de que não tirou férias. */
  feriasDesde: Dia
  saida?: {
    dia: Dia
    motivo: string
    /** O dia em que se deu o aviso que se trabalhou. */
    aviso?: Dia
  }
  faltas: readonly Dia[]
  dependentes?: number
  aprendiz?: boolean
  /** O salário e os adicionais fixos de um dia, pelo que se sabia noutro. */
  ganha: (dia: Dia, sabidoAte: Dia) => number
  ganhos: (mes: Mes, sabidoAte: Dia) => G
  /** O que valem por mês as horas destes meses. */
  mediaDasHoras: (meses: readonly Mes[], como: DaMedia) => number
  /** O que a ficha desconta num mês; dos que são só férias, tira-se do recibo delas. */
  descontosDaFicha?: (mes: Mes) => number
  semTrabalho?: (dia: Dia) => boolean
  /** Dos dias sem trabalho, os que não contam para o 13º. */
  foraDoDecimo?: (dia: Dia) => boolean
  tabelasEm?: TabelasEm
}

interface Recibo extends Descanso {
  meses: { mes: Mes; base: number; inss: number }[]
  fixa: number
  media: number
}

const noMesDe = (umas: Descanso, mes: Mes) => diasDoMes(mes).filter(dia => umas.inicio <= dia && dia <= fimDe(umas))
const semSalario = (umas: Descanso, mes: Mes) => noMesDe(umas, mes).length >= 30

/** Com o aumento sobe também o que vale cada hora da média. */
const aMaisPorMes = ({ fixa, media }: Recibo, devida: number) => Math.max(0, devida - fixa) * (1 + media / fixa)

/** Por ordem: cada pagamento leva o que só se soube depois dos anteriores. */
export function criarContas<G extends Ganhos>(quem: Alguem<G>) {
  const { admissao, feriasDesde, dependentes, ganha, ganhos, mediaDasHoras } = quem
  const { descontosDaFicha = () => 0, semTrabalho = () => false, foraDoDecimo = () => false } = quem
  const { tabelasEm = () => DE_2026 } = quem
  const fgtsDe = (base: number) => Math.round(base * (quem.aprendiz ? 0.02 : 0.08))
  const recibos: Recibo[] = []
  const pagos = new Map<Mes, { total: number; horas: number; quando: Dia }>()
  let adiantado13 = 0
  let pagouODecimo = false

  /** O imposto é um só sobre tudo o que se paga num mês. */
  const rendimentos = new Map<Mes, { bruto: number; inss: number; pensao: number; irrf: number }>()
  function irrfDoMes(mes: Mes, bruto: number, inss: number, pensao: number, hoje: Dia): number {
    const antes = rendimentos.get(mes) ?? { bruto: 0, inss: 0, pensao: 0, irrf: 0 }
    const agora = { bruto: antes.bruto + bruto, inss: antes.inss + inss, pensao: antes.pensao + pensao }
    const doMes = irrfDe(agora.bruto, agora.inss, dependentes, agora.pensao, tabelasEm(mes, hoje))
    const irrf = bruto > 0 ? Math.max(antes.irrf, doMes) : antes.irrf
    rendimentos.set(mes, { ...agora, irrf })
    return irrf - antes.irrf
  }

  /** O aumento que veio depois de pago o recibo vale também para os dias dele, com o terço. */
  const aMaisNasFerias = (mes: Mes, hoje: Dia) =>
    somaDe(recibos, recibo => somaDe(noMesDe(recibo, mes), dia => (aMaisPorMes(recibo, ganha(dia, hoje)) * 4) / 90))
  const totalDe = (mes: Mes, hoje: Dia) => ganhos(mes, hoje).total + aMaisNasFerias(mes, hoje)

  /** Os dias vendidos acertam-se à parte, depois de fechado o mês em que as férias começaram. */
  const abonosPagos = new Map<Recibo, number>()
  const abonoAMais = (hoje: Dia) =>
    somaDe(recibos, recibo => {
      if (!pagos.has(recibo.inicio.slice(0, 7))) return 0
      const devido = (aMaisPorMes(recibo, ganha(recibo.inicio, hoje)) * recibo.vendidos * 4) / 90
      const falta = devido - (abonosPagos.get(recibo) ?? 0)
      abonosPagos.set(recibo, devido)
      return falta
    })

  /** O que só agora se sabe dos meses já pagos. */
  const atrasados = (hoje: Dia) =>
    somaDe([...pagos], ([mes, pago]) => {
      const agora = totalDe(mes, hoje)
      const falta = agora - pago.total
      pago.total = agora
      return falta
    })

  const dasFerias = (mes: Mes) => {
    const partes = recibos.flatMap(({ meses }) => meses.filter(um => um.mes === mes))
    return { base: somaDe(partes, um => um.base), inss: somaDe(partes, um => um.inss) }
  }
  const trabalhouNele = (mes: Mes) => !diasDoMes(mes).every(semTrabalho)

  const mediaEm = (dia: Dia, meses: readonly Mes[], sabidoAte: Dia, porMes: number) =>
    mediaDasHoras(meses, { dia, porMes, sabidoAte, fechado: mes => pagos.has(mes) })

  function pagarFerias(umas: Descanso, hoje: Dia) {
    const fixa = ganha(umas.inicio, hoje)
    // Um ano de trabalho toca treze meses: contam os doze últimos que acabaram.
    const doAno = mesesEntre(feriasDesde.slice(0, 7), somarDias(somarMeses(feriasDesde, 12), -1).slice(0, 7))
    const doze = doAno.filter(mes => diasDoMes(mes).at(-1)! < umas.inicio).slice(-12)
    const media = mediaEm(umas.inicio, doze.filter(trabalhouNele), hoje, fixa)
    const [gozo, vendidas] = [umas.dias, umas.vendidos].map(dias => (((fixa + media) * dias) / 30) * (4 / 3)) as [
      number,
      number,
    ]
    const adiantamento = umas.adianta13 ? fixa / 2 : 0
    const meses = mesesEntre(umas.inicio.slice(0, 7), fimDe(umas).slice(0, 7)).map(mes => {
      const base = (gozo * noMesDe(umas, mes).length) / umas.dias
      return { mes, base, inss: inssDe(base, tabelasEm(mes, hoje)) }
    })
    const inss = somaDe(meses, um => um.inss)
    const irrf = irrfDe(gozo, inss, dependentes, 0, tabelasEm(hoje.slice(0, 7), hoje))
    recibos.push({ ...umas, meses, fixa, media })
    adiantado13 += adiantamento
    const descontos = somaDe(meses, ({ mes }) => (semSalario(umas, mes) ? descontosDaFicha(mes) : 0))
    const bruto = Math.round(gozo + vendidas + adiantamento)
    return { fixa, media, gozo, inss, irrf, descontos, Férias: bruto - inss - irrf - descontos }
  }

  /** `aMais` é o que se deve além dos dias do mês. */
  function folha(mes: Mes, hoje: Dia, { pensao = 0, aMais = 0 } = {}) {
    const g = ganhos(mes, hoje)
    const abono = Math.round(abonoAMais(hoje))
    const deAntes = atrasados(hoje) + aMais
    const total = totalDe(mes, hoje)
    pagos.set(mes, { total, horas: g.horas, quando: hoje })
    const base = Math.round(total + deAntes)
    const ferias = dasFerias(mes)
    const INSS = Math.max(0, inssDe(base + ferias.base, tabelasEm(mes, hoje)) - ferias.inss)
    const IRRF = irrfDoMes(proximaCompetencia(mes), base, INSS, pensao, hoje)
    const daFicha = recibos.some(umas => semSalario(umas, mes)) ? 0 : descontosDaFicha(mes)
    return { g, deAntes, abono, base, INSS, IRRF, FGTS: fgtsDe(base + ferias.base + (g.soNoFgts ?? 0)), daFicha }
  }

  /** Os meses com quinze dias que contam: cada um vale um avo. */
  const avosDoAno = (ano: string, ate: Dia) =>
    mesesEntre(`${ano}-01`, `${ano}-12`).filter(
      mes => diasDoMes(mes).filter(dia => admissao <= dia && dia <= ate && !foraDoDecimo(dia)).length >= 15,
    ).length

  function bruto13(hoje: Dia) {
    const dia = '2026-12-31'
    const fixa = ganha(dia, hoje)
    const acabados = mesesEntre('2026-01', '2026-12').filter(
      mes =>
        diasDoMes(mes).at(-1)! < hoje &&
        diasDoMes(mes).filter(dia => dia >= admissao && !semTrabalho(dia)).length >= 15,
    )
    return Math.round(((fixa + mediaEm(dia, acabados, hoje, fixa)) * avosDoAno('2026', '9999')) / 12)
  }

  function primeira(hoje: Dia) {
    const metade = Math.max(0, Math.round(bruto13(hoje) / 2) - adiantado13)
    adiantado13 += metade
    return { '13º, 1ª parcela': metade }
  }

  function anual(hoje: Dia, pensao = 0) {
    const bruto = bruto13(hoje)
    const tabelas = tabelasEm('2026-12', hoje)
    const inss = inssDe(bruto, tabelas)
    // A pensão que não se tira do 13º não lhe abate o imposto.
    const irrf = irrfDe(bruto, inss, dependentes, 0, tabelas)
    const seAPensaoAbatesse = irrf - irrfDe(bruto, inss, dependentes, pensao, tabelas)
    const segunda = bruto - Math.round(adiantado13) - inss - irrf
    pagouODecimo = true
    adiantado13 = 0
    return { bruto, inss, irrf, seAPensaoAbatesse, '13º, 2ª parcela': segunda, 'FGTS do 13º': fgtsDe(bruto) }
  }

  /** `deve` é o que se lhe desconta, além do que a ficha manda; `recebe`, o que não paga imposto nenhum. */
  function acerto(hoje: Dia, pagaEm: Dia, { pensao = 0, deve = 0, recebe = (_: G): number => 0 } = {}) {
    const { dia, motivo, aviso } = quem.saida!
    const mes = dia.slice(0, 7)
    const g = ganhos(mes, hoje)
    const vendidas = abonoAMais(hoje)
    const salarial = Math.round(totalDe(mes, hoje) + atrasados(hoje))
    const ferias = dasFerias(mes)
    const inss = Math.max(0, inssDe(salarial + ferias.base, tabelasEm(mes, hoje)) - ferias.inss)
    const irrf = irrfDoMes(pagaEm.slice(0, 7), salarial, inss, pensao, hoje)

    const fixa = ganha(dia, hoje)
    // Os doze meses de trabalho antes, como se pagaram; de antes deste sistema não há horas.
    const meses = mesesEntre([admissao, somarMeses(dia, -12)].sort().at(-1)!.slice(0, 7), mes)
      .slice(0, -1)
      .filter(trabalhouNele)
    const porMes = fixa + somaDe(meses, um => pagos.get(um)?.horas ?? 0) / Math.max(1, meses.length)
    const anos = TRINTA.filter(ano => somarMeses(admissao, ano * 12) <= dia).length
    const daLei = Math.min(90, 30 + 3 * anos)
    const deAviso =
      motivo === 'sem-justa-causa'
        ? daLei - (aviso ? 30 : 0)
        : motivo === 'acordo'
          ? Math.ceil(daLei / 2) - (aviso ? 15 : 0)
          : 0
    const fim = somarDias(dia, deAviso)
    const doAviso = (porMes * deAviso) / 30
    const justa = motivo === 'justa-causa'
    const avos = justa ? 0 : (pagouODecimo ? 0 : avosDoAno('2026', fim)) + avosDoAno('2027', fim)
    const decimo = Math.round((porMes * avos) / 12)
    const inss13 = inssDe(decimo, tabelasEm(mes, hoje))
    const irrf13 = irrfDe(decimo, inss13, dependentes, pensao, tabelasEm(pagaEm.slice(0, 7), hoje))

    const direitoDe = (de: Dia) =>
      feriasComFaltas(quem.faltas.filter(falta => falta >= de && falta < somarMeses(de, 12)).length)
    const tirados = somaDe(recibos, umas => umas.dias + umas.vendidos)
    const { porTirar, emDobro, proporcionais } = feriasNaSaida({ feriasDesde, dia, fim, tirados, direitoDe })
    const dias = porTirar + emDobro + (justa ? 0 : proporcionais)
    const dasNaoGozadas = ((porMes * dias) / 30) * (4 / 3)

    // Quem não cumpre o aviso deve um mês de salário; ao todo, não se lhe desconta mais do que uma remuneração, fora a pensão.
    const avisoQueDeve = motivo === 'pedido-demissao' && !aviso ? fixa : 0
    const outros = pensao + Math.min(porMes, descontosDaFicha(mes) + deve + avisoQueDeve)
    const bruto = salarial + vendidas + recebe(g) + doAviso + decimo + dasNaoGozadas
    return {
      ...{ g, salarial, inss, irrf, fixa, porMes, deAviso, doAviso, avos, decimo, inss13, irrf13 },
      ...{ porTirar, emDobro, proporcionais, dasNaoGozadas, outros, adiantado13 },
      // O que se adiantou do 13º e já não cabe no termo não se cobra nele.
      Acerto: Math.max(0, Math.round(bruto - inss - irrf - inss13 - irrf13 - adiantado13 - outros)),
    }
  }

  return { pagos, pagarFerias, folha, primeira, anual, acerto }
}
