import {
  type Dia,
  diaDaSemana,
  diasDoMes,
  diasEntre,
  type Mes,
  mesesEntre,
  somarDias,
  somarMeses,
} from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { divisorEm, feriasComFaltas, feriasNaSaida, inssDe, irrfDe } from './leis'
import {
  CARGOS,
  type Descanso,
  FERIADOS,
  feriadoTrabalhado,
  fimDe,
  fimDoPrazo,
  naData,
  previstoEm,
  type Saida,
  type Turno,
  trabalhaNoDia,
  type Vida,
} from './mundo'

/* O que se deve a cada pessoa, pela lei e pelo que aconteceu, contado dia a dia. */

const soma = <T>(lista: readonly T[], de: (um: T) => number) => lista.reduce((total, um) => total + de(um), 0)
const media = <T>(lista: readonly T[], de: (um: T) => number) => soma(lista, de) / Math.max(1, lista.length)

const MINUTO = 60_000
const minutos = (de: number, ate: number) => Math.floor(ate / MINUTO) - Math.floor(de / MINUTO)

const noites = ({ dia, entrada, saida }: Turno) => {
  const faixa = (de: number, ate: number) => Math.max(0, minutos(Math.max(de, entrada), Math.min(ate, saida)))
  const [hoje, amanha] = [dia, somarDias(dia, 1)].map(quando => Date.parse(`${quando}T00:00:00-03:00`)) as [
    number,
    number,
  ]
  return faixa(hoje, hoje + 300 * MINUTO) + faixa(hoje + 1320 * MINUTO, amanha + 300 * MINUTO)
}

/** O que valem as horas de um mês, para quem ganha tanto por mês. Por lançar, a folga trabalhada só conta pelo que passa da jornada. */
function horasDoMes(vida: Vida, mes: Mes, remuneracao: number, { naMedia = false, porLancar = false } = {}) {
  const turnos = vida.turnos.filter(({ dia }) => dia.startsWith(mes))
  const { extra, domFer, noturno } = CARGOS[vida.cargo]
  const horas = turnos.map(turno => {
    const { dia, entrada, saida, almoco } = turno
    // Nos plantões ninguém bate o intervalo.
    const trabalhou = minutos(entrada, saida) - (almoco ? minutos(...almoco) : 60)
    const posto = naData(vida.posto, dia)
    const lancada = (!!turno.cobre || feriadoTrabalhado(posto, dia)) && !porLancar
    const excesso = trabalhou - (lancada ? 0 : previstoEm(posto))
    const noFeriado = (lancada || !naMedia) && FERIADOS.includes(dia)
    const doze36 = posto.tipoJornada === '12x36'
    const adicional = (feriado: boolean) => (!doze36 && (diaDaSemana(dia) === 0 || feriado) ? domFer : extra) / 100
    const porMinuto = (quando: Dia) => remuneracao / divisorEm(quando) / 60
    // Da folga trabalhada, a jornada lança-se à mão, e vale pela hora do fim do mês.
    const alem = trabalhou - previstoEm(posto)
    const doDia = lancada && alem <= 10 ? 0 : alem
    const aMais = doDia * porMinuto(dia) + (excesso - doDia) * porMinuto(`${mes}-31`)
    // A média não conhece os feriados: só a jornada, que se lançou, vale neles mais do que num dia comum.
    const comoNumDiaComum = naMedia && lancada ? doDia * porMinuto(dia) * (adicional(noFeriado) - adicional(false)) : 0
    return {
      extra: excesso > 10 ? aMais * (1 + adicional(noFeriado)) - comoNumDiaComum : 0,
      noturno: (((noites(turno) * 8) / 7) * porMinuto(dia) * noturno) / 100,
    }
  })
  return { extra: soma(horas, hora => hora.extra), noturno: soma(horas, hora => hora.noturno) }
}

/** As folgas trabalhadas lançam-se quando se fecha a folha do mês. */
const mediaDasHoras = (vida: Vida, meses: readonly Mes[], remuneracao: number, fechada: (mes: Mes) => boolean) =>
  media(meses, mes => {
    const { extra, noturno } = horasDoMes(vida, mes, remuneracao, { naMedia: true, porLancar: !fechada(mes) })
    return extra + noturno
  })

const TRINTA = Array.from({ length: 30 }, (_, i) => i + 1)
/** O dia 31 não é mais um avo. */
const avoDe = (dia: Dia) => Math.min(30, Number(dia.slice(8)))

/** Pelo que o escritório sabia num dia. */
const quantoGanha = (vida: Vida, sabidoAte: Dia) => (dia: Dia) => {
  // Quem muda de posto doente recebe, até voltar, o risco do que deixou.
  const doente = vida.ausencias.find(
    ({ de, ate, atestado }) => de <= dia && dia <= ate && atestado && atestado.sabe <= sabidoAte,
  )
  const noPosto = [dia, doente?.de ?? dia].some(quando => naData(vida.posto, quando, sabidoAte).perigoso)
  const comRisco = naData(vida.periculosidade, dia, sabidoAte) || noPosto
  const salario = naData(vida.salario, dia, sabidoAte)
  return { salario, risco: comRisco ? salario * 0.3 : 0, total: salario * (comRisco ? 1.3 : 1) }
}

/** Os dias de cama que passam dos quinze da empresa; a mesma doença, em sessenta dias, continua a conta. */
function diasDoInss({ ausencias }: Vida, sabidoAte: Dia): Set<Dia> {
  const doInss = new Set<Dia>()
  let antes = { fim: '', dias: 0, doenca: -1 }
  for (const { de, ate, atestado } of ausencias) {
    if (!atestado || atestado.sabe > sabidoAte) continue
    const { doenca = -1 } = atestado
    const folga = antes.fim ? diasEntre(antes.fim, de)! : 99
    const jaContados = folga === 1 || (folga <= 60 && doenca === antes.doenca) ? Math.min(15, antes.dias) : 0
    const dias = diasEntre(de, ate)! + 1
    for (let i = 15 - jaContados; i < dias; i++) doInss.add(somarDias(de, i))
    antes = { fim: ate, dias: jaContados + dias, doenca }
  }
  return doInss
}

interface Recibo extends Descanso {
  remuneracao: number
  media: number
  /** Com as horas que só depois se souberam. */
  mediaEm: (dia: Dia) => number
  /** O que dele cabe a cada mês. */
  meses: { mes: Mes; dias: number; base: number; inss: number }[]
}

function aMaisPorMes({ remuneracao, media: paga, mediaEm }: Recibo, devida: number, sabidoAte: Dia): number {
  const horas = Math.max(paga, mediaEm(sabidoAte))
  return Math.max(remuneracao, devida) * (1 + horas / remuneracao) - remuneracao - paga
}

const diasNoMes = ({ inicio, dias }: Descanso, mes: Mes) =>
  Array.from({ length: dias }, (_, i) => somarDias(inicio, i)).filter(dia => dia.startsWith(mes))

/** Num feriado só falta quem faz 12x36: aos outros já se deve o descanso, e quem vem trabalha a mais. */
function diasDeFalta(vida: Vida, dias: readonly Dia[], sabidoAte: Dia): Dia[] {
  const justificada = (dia: Dia) =>
    vida.ausencias.some(({ de, ate, atestado }) => de <= dia && dia <= ate && atestado && atestado.sabe <= sabidoAte)
  return dias.filter(
    dia =>
      dia >= vida.registrada &&
      trabalhaNoDia(vida, dia) &&
      !feriadoTrabalhado(naData(vida.posto, dia), dia) &&
      !vida.turnos.some(turno => turno.dia === dia && (turno.chega ?? '') < sabidoAte) &&
      !justificada(dia),
  )
}

/** Mais de cinco faltas no ano delas encurtam as férias. */
/** O que a pessoa ganhou num mês, pelo que o escritório sabia num dia. */
export function ganhosDoMes(toda: Vida, mes: Mes, sabidoAte: Dia, recibos: readonly Recibo[]) {
  const vida = { ...toda, turnos: toda.turnos.filter(({ chega = '' }) => chega < sabidoAte) }
  const dias = diasDoMes(mes)
  const ultimo = dias.at(-1)!
  const ganha = quantoGanha(vida, sabidoAte)
  // O que muda no dia 31 já é do trigésimo avo; em fevereiro, os avos que sobram seguem o último dia.
  const noAvo = (avo: number) => ganha(avo === 30 ? ultimo : (dias[avo - 1] ?? ultimo))
  const primeiroAvo = vida.admissao.startsWith(mes) ? avoDe(vida.admissao) : 1
  const saida = vida.saida?.dia
  const ultimoAvo = saida?.startsWith(mes) && saida < ultimo ? avoDe(saida) : 30
  const avos = TRINTA.filter(avo => avo >= primeiroAvo && avo <= ultimoAvo)

  const deFerias = recibos.flatMap(recibo => diasNoMes(recibo, mes))
  const doInss = diasDoInss(vida, sabidoAte)
  const afastada = avos.filter(avo =>
    (avo === 30 ? dias.slice(29).concat(ultimo) : [dias[avo - 1] ?? ultimo]).every(dia => doInss.has(dia)),
  )
  const trabalhados = avos.filter(avo => !deFerias.includes(dias[avo - 1] ?? ultimo) && !afastada.includes(avo))
  const contam = trabalhados.length ? trabalhados : avos
  const pagos = Math.max(0, avos.length - deFerias.length - afastada.length)
  const salario = (media(contam, avo => noAvo(avo).salario) * pagos) / 30
  const risco = (media(contam, avo => noAvo(avo).risco) * pagos) / 30
  /** A de um mês inteiro: é por ela que se paga cada hora, e se desconta cada dia. */
  const remuneracao = media(contam, avo => noAvo(avo).total)

  const { extra, noturno } = horasDoMes(vida, mes, remuneracao)
  const repouso = dias.filter(dia => diaDaSemana(dia) === 0 || FERIADOS.includes(dia)).length
  const doze36 = naData(vida.posto, dias[14]!).tipoJornada === '12x36'
  const dsr = (extra / ((doze36 || mes < '2026-11' ? 30 : dias.length) - repouso)) * repouso

  const faltou = diasDeFalta(vida, dias, sabidoAte)
  const faltas = (faltou.length * remuneracao) / 30
  // O que se soube depois de pagas as férias, aumento ou horas, vale também para os dias delas.
  const ferias = soma(recibos, recibo => {
    const nelas = diasNoMes(recibo, mes)
    const devida = media(nelas, dia => noAvo(avoDe(dia)).total)
    return ((aMaisPorMes(recibo, devida, sabidoAte) * nelas.length) / 30) * (4 / 3)
  })
  const total = salario + risco + extra + noturno + dsr + ferias - faltas
  return { salario, risco, extra, noturno, dsr, ferias, faltas, remuneracao, total }
}

const levouInteiro = (doInss: ReadonlySet<Dia>, mes: Mes) => diasDoMes(mes).every(dia => doInss.has(dia))

/** Os meses com quinze dias que a empresa pagou: cada um vale um avo. */
const mesesComAvo = (ano: string, de: Dia, ate: Dia, doInss: ReadonlySet<Dia>) =>
  mesesEntre(`${ano}-01`, `${ano}-12`).filter(
    mes => diasDoMes(mes).filter(dia => de <= dia && dia <= ate && !doInss.has(dia)).length >= 15,
  )

/** O que se deve à pessoa em cada dia de pagamento, e o que dele já se pagou. */
export function contasDe(vida: Vida) {
  const fechadas = new Map<Mes, Dia>()
  /** Do salário de cada mês, o que já se pagou, e aquilo sobre que se reteve o INSS dele. */
  const pagos = new Map<Mes, { total: number; base: number }>()
  const recibos: Recibo[] = []
  /** O que o mesmo empregador pagou em cada mês, sem o que se tributa à parte. */
  const rendimentos = new Map<Mes, { bruto: number; inss: number; irrf: number }>()
  /** O que um termo já somou: refeito, tira-se e soma-se outra vez, e o que se pagou entretanto fica. */
  const noTermo = { bruto: 0, inss: 0, irrf: 0, atrasados: 0 }
  let adiantado13 = 0
  let pagouODecimo = false
  /** O 13º completo, e o que por ele já se pagou depois. */
  const decimo = { bruto: 0, remuneracao: 0, aMais: 0 }
  /** O aumento que já valia em dezembro, e só depois de fechado o 13º se soube, também se deve por ele. */
  function decimoAMais(hoje: Dia): number {
    if (!decimo.bruto || !fechadas.has('2026-12')) return 0
    const deHoje = quantoGanha(vida, hoje)('2026-12-31').salario
    const devido = Math.max(0, Math.round(decimo.bruto * (deHoje / decimo.remuneracao - 1)))
    const falta = Math.max(0, devido - decimo.aMais)
    decimo.aMais += falta
    return falta
  }
  const abonosPagos = new Map<Recibo, number>()

  function irrfDoMes(mes: Mes, bruto: number, inss: number): number {
    const antes = rendimentos.get(mes) ?? { bruto: 0, inss: 0, irrf: 0 }
    const agora = { bruto: antes.bruto + bruto, inss: antes.inss + inss }
    const irrf = Math.max(antes.irrf, irrfDe(agora.bruto, agora.inss))
    rendimentos.set(mes, { ...agora, irrf })
    return irrf - antes.irrf
  }

  const fechadaAte = (dia: Dia) => (mes: Mes) => (fechadas.get(mes) ?? '9999') <= dia
  const total = (mes: Mes, hoje: Dia) => ganhosDoMes(vida, mes, hoje, recibos).total

  /** O que só hoje se sabe dos meses já pagos. */
  function atrasados(hoje: Dia): number {
    return soma([...pagos], ([mes, pago]) => {
      const agora = total(mes, hoje)
      const falta = agora - pago.total
      pago.total = agora
      return falta
    })
  }

  /** Antes de se pagar o termo, é ele que leva o que faltava dos meses pagos. */
  function lancarNoTermo(hoje: Dia): void {
    noTermo.atrasados += atrasados(hoje) + decimoAMais(hoje)
  }

  /** Dos dias vendidos, o aumento paga-se à parte, depois de fechado o mês em que as férias começaram. */
  function abonoAMais(hoje: Dia, meses: readonly Mes[] = [...fechadas.keys()]): number {
    return soma(recibos, recibo => {
      if (!meses.includes(recibo.inicio.slice(0, 7))) return 0
      const porMes = aMaisPorMes(recibo, quantoGanha(vida, hoje)(recibo.inicio).total, hoje)
      const devido = ((porMes * recibo.vendidos) / 30) * (4 / 3)
      const falta = devido - (abonosPagos.get(recibo) ?? 0)
      abonosPagos.set(recibo, devido)
      return falta
    })
  }

  const dasFeriasNoMes = (mes: Mes) => {
    const partes = recibos.flatMap(recibo => recibo.meses.filter(parte => parte.mes === mes))
    return { base: soma(partes, parte => parte.base), inss: soma(partes, parte => parte.inss) }
  }

  function folha(mes: Mes, hoje: Dia, pagaEm: Dia) {
    const doMes = ganhosDoMes(vida, mes, hoje, recibos)
    const deAntes = atrasados(hoje) + decimoAMais(hoje)
    const abono = Math.round(abonoAMais(hoje))
    fechadas.set(mes, hoje)
    const base = Math.round(doMes.total + deAntes)
    const ferias = dasFeriasNoMes(mes)
    const inss = inssDe(base + ferias.base) - ferias.inss
    const irrf = irrfDoMes(pagaEm.slice(0, 7), base, inss)
    const fgts = Math.round((base + ferias.base) * 0.08)
    pagos.set(mes, { total: doMes.total, base: base + ferias.base })
    return { doMes, deAntes, abono, base, INSS: inss, IRRF: irrf, FGTS: fgts, Líquido: base + abono - inss - irrf }
  }

  /** O que falta de um mês já pago, sem esperar pela folha seguinte. */
  function complementar(mes: Mes, hoje: Dia, pagaEm: Dia) {
    const pago = pagos.get(mes)!
    const agora = total(mes, hoje)
    const falta = Math.round(agora - pago.total) + (mes === '2026-12' ? decimoAMais(hoje) : 0)
    const inss = inssDe(pago.base + falta) - inssDe(pago.base)
    const irrf = irrfDoMes(pagaEm.slice(0, 7), falta, inss)
    const abono = Math.round(abonoAMais(hoje, [mes]))
    pagos.set(mes, { total: agora, base: pago.base + falta })
    return {
      ...{ falta, abono, 'INSS da complementar': inss, 'IRRF da complementar': irrf },
      ...{ 'FGTS da complementar': Math.round(falta * 0.08), Complementar: falta + abono - inss - irrf },
    }
  }

  /** Só com os turnos que já tinham acabado num dia, e de que noutro já se sabia: as batidas chegam à noite. */
  const comOsTurnos = (ate: Dia, sabidoEm = ate): Vida => ({
    ...vida,
    turnos: vida.turnos.filter(
      ({ saida, chega = diaNoFuso(saida)! }) => saida < Date.parse(`${ate}T10:00:00-03:00`) && chega < sabidoEm,
    ),
  })

  function pagarFerias(umas: Descanso, hoje: Dia) {
    const { inicio, dias, vendidos, adianta13 } = umas
    const remuneracao = quantoGanha(vida, hoje)(inicio).total
    // Um ano de trabalho toca treze meses: contam os doze últimos que acabaram.
    const ultimoDia = somarDias(somarMeses(vida.feriasDesde, 12), -1)
    const doAno = mesesEntre(vida.feriasDesde.slice(0, 7), ultimoDia.slice(0, 7))
    const acabaram = doAno.filter(mes => diasDoMes(mes).at(-1)! < inicio).slice(-12)
    const doInss = diasDoInss(vida, hoje)
    const trabalhados = acabaram.filter(mes => !levouInteiro(doInss, mes))
    const mediaEm = (dia: Dia) => mediaDasHoras(comOsTurnos(hoje, dia), trabalhados, remuneracao, fechadaAte(dia))
    const horas = mediaEm(hoje)
    const gozadas = ((remuneracao + horas) * dias) / 30
    const vendidas = ((remuneracao + horas) * vendidos) / 30
    const adiantamento = adianta13 ? remuneracao / 2 : 0
    const base = gozadas * (4 / 3)
    // A dobra paga imposto de renda, e não paga INSS.
    const limite = fimDoPrazo(vida.feriasDesde)
    const foraDoPrazo = Math.max(0, diasEntre([limite, somarDias(inicio, -1)].sort()[1]!, fimDe(umas))!)
    const dobra = (base * foraDoPrazo) / dias
    const meses = mesesEntre(inicio.slice(0, 7), fimDe(umas).slice(0, 7)).map(mes => {
      const noMes = diasNoMes(umas, mes).length
      return { mes, dias: noMes, base: (base * noMes) / dias, inss: inssDe((base * noMes) / dias) }
    })
    const inss = soma(meses, parte => parte.inss)
    const irrf = irrfDe(base + dobra, inss)
    recibos.push({ ...umas, remuneracao, media: horas, mediaEm, meses })
    adiantado13 += adiantamento
    const bruto = Math.round(base + dobra + vendidas * (4 / 3) + adiantamento)
    return { remuneracao, horas, foraDoPrazo, Férias: bruto - inss - irrf }
  }

  /** Doze avos da remuneração de dezembro, com a média das horas dos meses que já acabaram. */
  function bruto13(hoje: Dia): number {
    const ano = hoje.slice(0, 4)
    const [de] = [vida.admissao, `${ano}-01-01`].sort().slice(-1) as [Dia]
    const comAvo = mesesComAvo(ano, de, '9999', diasDoInss(vida, hoje))
    const acabados = comAvo.filter(mes => mes < hoje.slice(0, 7))
    const remuneracao = quantoGanha(vida, hoje)(`${ano}-12-31`).total
    const horas = mediaDasHoras(comOsTurnos(hoje), acabados, remuneracao, fechadaAte(hoje))
    return ((remuneracao + horas) * comAvo.length) / 12
  }

  function primeira(hoje: Dia) {
    const metade = Math.max(0, bruto13(hoje) / 2 - adiantado13)
    adiantado13 += metade
    return { '13º, 1ª parcela': Math.round(metade) }
  }

  function anual(hoje: Dia) {
    const bruto = bruto13(hoje)
    const inss = inssDe(bruto)
    const segunda = bruto - adiantado13 - inss - irrfDe(bruto, inss)
    pagouODecimo = true
    adiantado13 = 0
    Object.assign(decimo, { bruto, remuneracao: quantoGanha(vida, hoje)('2026-12-31').salario })
    return { bruto, '13º, 2ª parcela': Math.round(segunda) }
  }

  /** `soVer`, para saber o que seria hoje um termo que já se pagou. */
  function acerto({ dia, motivo, aviso }: Saida, hoje: Dia, pagaEm: Dia, soVer = false) {
    const mes = dia.slice(0, 7)
    const doMes = ganhosDoMes(vida, mes, hoje, recibos)
    if (!soVer) {
      lancarNoTermo(hoje)
      fechadas.set(mes, hoje)
    }
    const salarial = Math.round(doMes.total + noTermo.atrasados)
    const ferias = dasFeriasNoMes(mes)
    const inss = Math.max(0, inssDe(salarial + ferias.base) - ferias.inss)
    const pagoEm = pagaEm.slice(0, 7)
    const comOTermo = rendimentos.get(pagoEm) ?? { bruto: 0, inss: 0, irrf: 0 }
    rendimentos.set(pagoEm, {
      bruto: comOTermo.bruto - noTermo.bruto,
      inss: comOTermo.inss - noTermo.inss,
      irrf: comOTermo.irrf - noTermo.irrf,
    })
    const irrf = irrfDoMes(pagoEm, salarial, inss)
    Object.assign(noTermo, { bruto: salarial, inss, irrf })

    const remuneracao = quantoGanha(vida, hoje)(dia).total
    const [desde] = [vida.admissao, somarMeses(dia, -12)].sort().slice(-1) as [Dia]
    const doInss = diasDoInss(vida, hoje)
    const meses = mesesEntre(desde.slice(0, 7), somarMeses(`${mes}-01`, -1).slice(0, 7)).filter(
      um => !levouInteiro(doInss, um),
    )
    // As horas contam como se pagaram: o aumento que se soube depois veio numa diferença à parte.
    const horas = media(meses, um => {
      const fechadaEm = fechadas.get(um) ?? ''
      const deEntao = { ...vida, salario: vida.salario.filter(({ sabe }) => sabe <= fechadaEm) }
      const pagas = fechadaEm ? ganhosDoMes(deEntao, um, hoje, recibos) : { extra: 0, noturno: 0 }
      return pagas.extra + pagas.noturno
    })
    const porMes = remuneracao + horas

    const anos = TRINTA.filter(ano => somarMeses(vida.admissao, ano * 12) <= dia).length
    const indenizados = motivo === 'pedido-demissao' ? 0 : 30 + 3 * anos - (aviso ? 30 : 0)
    const fim = somarDias(dia, indenizados)
    const doAviso = (porMes * indenizados) / 30

    const ano = mes.slice(0, 4)
    const [de13] = [vida.admissao, `${ano}-01-01`].sort().slice(-1) as [Dia]
    const avosEm = (qual: string) => mesesComAvo(qual, de13, fim, doInss).length
    const avos = (pagouODecimo && ano === '2026' ? 0 : avosEm(ano)) + avosEm(String(Number(ano) + 1))
    const decimo = Math.round((porMes * avos) / 12)
    const inss13 = inssDe(decimo)

    // De antes dele, ninguém conta faltas.
    const primeiroTurno = vida.turnos.map(turno => turno.dia).sort()[0] ?? dia
    /** Os dias a que o ano de férias que começa neste dia dá direito. */
    const direitoDe = (comeca: Dia) => {
      const acaba = [somarMeses(comeca, 12), somarDias(dia, 1)].sort()[0]!
      const dias = Array.from({ length: Math.max(0, diasEntre(comeca, acaba)!) }, (_, i) => somarDias(comeca, i))
      return feriasComFaltas(diasDeFalta(vida, dias, hoje).filter(falta => falta > primeiroTurno).length)
    }
    const { porTirar, emDobro, proporcionais } = feriasNaSaida({
      ...{ feriasDesde: vida.feriasDesde, dia, fim, direitoDe },
      tirados: soma(recibos, recibo => recibo.dias + recibo.vendidos),
    })
    const dasFerias = ((porMes * (porTirar + emDobro + proporcionais)) / 30) * (4 / 3)

    const liquido =
      salarial + doAviso + decimo + dasFerias - inss - irrf - inss13 - irrfDe(decimo, inss13) - adiantado13
    return {
      doMes,
      salarial,
      horas,
      indenizados,
      doAviso,
      avos,
      decimo,
      porTirar,
      emDobro,
      proporcionais,
      dasFerias,
      adiantado13,
      Acerto: Math.round(liquido),
    }
  }

  /** Os salários de todos os meses pagos, como hoje se sabe que foram; o da saída, como se sabia ao acertá-la. */
  function salariosDeTodos(hoje: Dia) {
    const todos = soma([...fechadas], ([mes, fechadaEm]) => total(mes, pagos.has(mes) ? hoje : fechadaEm))
    return { 'Todos os salários': Math.round(todos) }
  }

  return { folha, complementar, lancarNoTermo, pagarFerias, primeira, anual, acerto, salariosDeTodos }
}
