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
import { avosDasFerias, divisorEm, feriasComFaltas, inssDe, irrfDe } from '../salarios/leis'
import { type Descanso, type Fato, FERIADOS, fimDe, naData, type Saida } from '../salarios/mundo'

/* O que a lei manda pagar a cada família, pela conta mais simples: trinta avos por mês, um a um. */

export interface Mudanca extends Fato<number> {
  motivo?: 'aumento' | 'promocao' | 'dissidio'
  cargo?: string
}

export interface Familia {
  id: string
  admissao: Dia
  vinculo?: string
  salario: Mudanca[]
  /** Só para as contas de horas; 220 para quem faz 44 horas. */
  divisor?: number
  noite?: true
  insalubridade?: number
  periculosidade?: boolean
  dependentes?: number
  filhos?: Dia[]
  pensao?: { desde: Mes; valor: number }
  emprestimo?: { desde: Mes; valor: number; parcelas: number }
  sindicato?: number
  /** "Desconto avulso" que repete. */
  divida?: { desde: Mes; ate: Mes; valor: number }
  adiantamento?: number
  gratificacao?: { desde: Mes; valor: number }
  /** Passa a ser outra desde um mês; zero, se acaba. */
  gratificacoes?: { desde: Mes; valor: number; sabe: Dia }[]
  /** Minutos a mais no mês, uma hora por dia. */
  horas?: Partial<Record<Mes, { extra: number }>>
  faltas?: Dia[]
  ferias?: Descanso[]
  licenca?: { motivo: 'maternidade' | 'inss-doenca' | 'inss-acidente'; inicio: Dia; fim: Dia; sabe?: Dia }
  saida?: Omit<Saida, 'motivo'> & { motivo: Saida['motivo'] | 'acordo' | 'justa-causa' }
}

const MINIMO = 1621_00
const [TETO_DA_FAMILIA, COTA] = [1980_38, 67_54]
const TRINTA = Array.from({ length: 30 }, (_, i) => i + 1)

/** Chegou a este sistema com as férias de um ano por tirar. */
export const feriasDesde = ({ admissao }: Pick<Familia, 'admissao'>) =>
  admissao >= '2025-01-02' ? admissao : `${admissao.slice(5) > '10-01' ? 2024 : 2025}${admissao.slice(4)}`

export const ehFeriado = (dia: Dia) => FERIADOS.includes(dia)

/** De segunda a sexta; nos dias de `horas` fica mais uma hora. Quem faz meio período da noite sai às 23:00. */
export function turnosDe(f: Familia, mes: Mes) {
  const fora = (dia: Dia) =>
    dia < '2026-01-02' ||
    dia < f.admissao ||
    (f.saida && dia > f.saida.dia) ||
    [0, 6].includes(diaDaSemana(dia)) ||
    ehFeriado(dia) ||
    f.faltas?.includes(dia) ||
    (f.ferias ?? []).some(umas => dentro(dia, { de: umas.inicio, ate: fimDe(umas) })) ||
    (f.licenca && dentro(dia, { de: f.licenca.inicio, ate: f.licenca.fim }))
  const dias = diasDoMes(mes).filter(dia => !fora(dia))
  const comExtra = (f.horas?.[mes]?.extra ?? 0) / 60
  return dias.map((dia, i) => {
    const aMais = i < comExtra ? 60 : 0
    const [entra, sai] = f.divisor && f.divisor < 200 ? (f.noite ? [18, 23] : [8, 13]) : [8, 17]
    const noturno = f.noite ? 60 + aMais : 0
    return { dia, entra: entra * 60, sai: sai * 60 + aMais, almoco: sai - entra > 6, aMais, noturno }
  })
}

interface Recibo {
  ferias: Descanso
  meses: { mes: Mes; base: number; inss: number }[]
  porMes: number
  media: number
}

/** Com o aumento sobe também o que vale cada hora da média. */
const aMaisPorMes = ({ porMes, media }: Recibo, devido: number) => Math.max(0, devido - porMes) * (1 + media / porMes)

/** No dia seguinte, se não se disser outro. */
export const sabeDaLicenca = ({ licenca }: Familia): Dia => licenca!.sabe ?? somarDias(licenca!.inicio, 1)

const dentro = (dia: Dia, { de, ate }: { de: Dia; ate: Dia }) => de <= dia && dia <= ate

export function contasDe(f: Familia) {
  const divisorDela = (dia: Dia) => Math.min(f.divisor ?? 220, divisorEm(dia))
  const ganha = (dia: Dia, sabidoAte: Dia) => {
    const salario = naData(f.salario, dia, sabidoAte)
    const insalubridade = f.insalubridade ? Math.round((MINIMO * f.insalubridade) / 100) : 0
    const periculosidade = f.periculosidade ? salario * 0.3 : 0
    // Não se juntam: fica a maior.
    const risco = Math.max(insalubridade, periculosidade)
    // A gratificação de todo mês é salário como o outro.
    const mes = dia.slice(0, 7)
    const mudou = f.gratificacoes?.findLast(({ desde, sabe }) => desde <= mes && sabe <= sabidoAte)
    const gratificacao = mudou?.valor ?? (f.gratificacao && f.gratificacao.desde <= mes ? f.gratificacao.valor : 0)
    return { salario, risco, gratificacao, total: salario + risco + gratificacao }
  }

  /** Quem paga cada dia. */
  const doInss = (dia: Dia, sabidoAte: Dia = '9999') =>
    !!f.licenca &&
    sabeDaLicenca(f) <= sabidoAte &&
    f.licenca.motivo !== 'maternidade' &&
    dentro(dia, { de: somarDias(f.licenca.inicio, 15), ate: f.licenca.fim })
  const semTrabalho = (dia: Dia) =>
    doInss(dia) || (f.licenca?.motivo === 'maternidade' && dentro(dia, { de: f.licenca.inicio, ate: f.licenca.fim }))
  const deFerias = (dia: Dia) => (f.ferias ?? []).some(umas => dentro(dia, { de: umas.inicio, ate: fimDe(umas) }))

  function ganhos(mes: Mes, sabidoAte: Dia) {
    const dias = diasDoMes(mes)
    const ultimo = dias.at(-1)!
    const saida = f.saida?.dia.startsWith(mes) && f.saida.dia < ultimo ? Number(f.saida.dia.slice(8)) : 30
    const entrada = f.admissao.startsWith(mes) ? Math.min(30, Number(f.admissao.slice(8))) : 1
    const avos = TRINTA.filter(avo => entrada <= avo && avo <= saida)
    const diaDo = (avo: number) => (avo === 30 ? ultimo : (dias[avo - 1] ?? ultimo))
    // Os de férias contam-se em dias, e não em avos: trinta dias num mês de 31 deixam zero.
    const ferias = Math.min(avos.length, dias.filter(deFerias).length)
    const noInss = (dia: Dia) => doInss(dia, sabidoAte)
    const inss = avos.filter(avo => noInss(diaDo(avo)) && !(avo === 30 && !dias.slice(29).every(noInss))).length
    // As férias que só começam no dia 31 não tiram a média de nenhum dia trabalhado.
    const contam = avos.filter(avo => !deFerias(dias[avo - 1] ?? ultimo) && !noInss(diaDo(avo)))
    const quais = contam.length ? contam : avos
    const pagos = Math.max(0, avos.length - ferias - inss)
    const media = (qual: 'salario' | 'risco' | 'gratificacao' | 'total') =>
      somaDe(quais, avo => ganha(diaDo(avo), sabidoAte)[qual]) / quais.length
    const salario = (media('salario') * pagos) / 30
    const risco = (media('risco') * pagos) / 30
    const gratificacao = (media('gratificacao') * pagos) / 30
    const porMes = media('total')
    const daHora = (dia: Dia) => porMes / divisorDela(dia) / 60
    const turnos = turnosDe(f, mes).filter(({ dia }) => dia <= sabidoAte)
    const extra = somaDe(turnos, um => um.aMais * daHora(um.dia) * 1.5)
    const repousos = dias.filter(dia => diaDaSemana(dia) === 0 || FERIADOS.includes(dia)).length
    const dsr = (extra / ((mes < '2026-11' ? 30 : dias.length) - repousos)) * repousos
    const noturno = somaDe(turnos, um => ((um.noturno * 8) / 7) * daHora(um.dia) * 0.2)
    // Da licença que ainda ninguém registrou, só se vê que a pessoa não veio.
    const semSeSaber =
      f.licenca && sabeDaLicenca(f) > sabidoAte
        ? dias.filter(
            dia =>
              dia < sabidoAte &&
              dentro(dia, { de: f.licenca!.inicio, ate: f.licenca!.fim }) &&
              ![0, 6].includes(diaDaSemana(dia)) &&
              !ehFeriado(dia),
          ).length
        : 0
    const faltas = (((f.faltas ?? []).filter(dia => dia.startsWith(mes)).length + semSeSaber) * porMes) / 30
    // O aumento que veio depois de pago o recibo vale também para os dias dele, com o terço.
    const aMaisNasFerias = somaDe(recibos, recibo => {
      const nelas = dias.filter(dia => dentro(dia, { de: recibo.ferias.inicio, ate: fimDe(recibo.ferias) }))
      return somaDe(nelas, dia => (aMaisPorMes(recibo, ganha(dia, sabidoAte).total) * 4) / 90)
    })
    const avosDoAcidente = f.licenca?.motivo === 'inss-acidente' ? inss : 0
    return {
      pagos,
      salario,
      risco,
      gratificacao,
      extra,
      dsr,
      noturno,
      faltas,
      porMes,
      avosDoAcidente,
      avosDeFerias: ferias,
      aMaisNasFerias,
      total: salario + risco + gratificacao + extra + dsr + noturno + aMaisNasFerias - faltas,
    }
  }

  const recibos: Recibo[] = []
  const pagos = new Map<Mes, { total: number; horas: number; quando: Dia }>()
  let adiantado13 = 0
  let adiado = 0

  /** Pela hora de quem ganha tanto por mês; na média não entra o DSR. */
  const mediaDasHoras = (meses: readonly Mes[], sabidoAte: Dia, porMes: number) => {
    const daHora = (dia: Dia) => porMes / divisorDela(dia) / 60
    const horas = somaDe(meses, mes =>
      somaDe(
        turnosDe(f, mes).filter(({ dia }) => dia < sabidoAte),
        um => (um.aMais * 1.5 + ((um.noturno * 8) / 7) * 0.2) * daHora(um.dia),
      ),
    )
    return meses.length ? horas / meses.length : 0
  }

  const descontosDaFicha = (mes: Mes) => {
    const { desde = '9999', valor = 0, parcelas = 0 } = f.emprestimo ?? {}
    return (desde <= mes && mesesEntre(desde, mes).length <= parcelas ? valor : 0) + (f.sindicato ?? 0)
  }
  const semSalario = (mes: Mes) =>
    (f.ferias ?? []).some(
      umas => diasDoMes(mes).filter(dia => dentro(dia, { de: umas.inicio, ate: fimDe(umas) })).length >= 30,
    )

  function pagarFerias(umas: Descanso, hoje: Dia) {
    const fixa = ganha(umas.inicio, hoje).total
    const desde = feriasDesde(f)
    const doAno = mesesEntre(desde.slice(0, 7), somarDias(somarMeses(desde, 12), -1).slice(0, 7))
    const doze = doAno.filter(mes => diasDoMes(mes).at(-1)! < umas.inicio).slice(-12)
    const media = mediaDasHoras(doze, hoje, fixa)
    const porMes = fixa + media
    const gozo = (porMes * umas.dias) / 30
    const vendidas = (porMes * umas.vendidos) / 30
    const adiantamento = umas.adianta13 ? fixa / 2 : 0
    const base = gozo * (4 / 3)
    const meses = mesesEntre(umas.inicio.slice(0, 7), fimDe(umas).slice(0, 7)).map(mes => {
      const noMes = diasDoMes(mes).filter(dia => dentro(dia, { de: umas.inicio, ate: fimDe(umas) })).length
      const parte = (base * noMes) / umas.dias
      return { mes, base: parte, inss: inssDe(parte) }
    })
    const inss = somaDe(meses, um => um.inss)
    const irrf = irrfDe(base, inss, f.dependentes)
    recibos.push({ ferias: umas, meses, porMes: fixa, media })
    adiantado13 += adiantamento
    const descontos = somaDe(
      meses.filter(({ mes }) => semSalario(mes)),
      ({ mes }) => descontosDaFicha(mes),
    )
    return {
      fixa,
      media,
      base,
      descontos,
      Férias: Math.round(base + vendidas * (4 / 3) + adiantamento) - inss - irrf - descontos,
    }
  }

  const dasFerias = (mes: Mes) => {
    const partes = recibos.flatMap(({ meses }) => meses.filter(um => um.mes === mes))
    return { base: somaDe(partes, um => um.base), inss: somaDe(partes, um => um.inss) }
  }

  const filhosEm = (mes: Mes) => {
    const ultimo = diasDoMes(mes).at(-1)!
    return (f.filhos ?? []).filter(nasceu => nasceu <= ultimo && somarMeses(nasceu, 14 * 12) > ultimo).length
  }

  /** Os dias vendidos acertam-se à parte, depois de fechado o mês em que as férias começaram. */
  const abonosPagos = new Map<Descanso, number>()
  function abonoAMais(hoje: Dia) {
    return somaDe(recibos, recibo => {
      const { ferias: umas } = recibo
      if (!pagos.has(umas.inicio.slice(0, 7))) return 0
      const devido = (aMaisPorMes(recibo, ganha(umas.inicio, hoje).total) * umas.vendidos * 4) / 90
      const falta = devido - (abonosPagos.get(umas) ?? 0)
      abonosPagos.set(umas, devido)
      return falta
    })
  }

  /** O que só agora se sabe dos meses já pagos. */
  function atrasados(hoje: Dia) {
    return somaDe([...pagos], ([mes, pago]) => {
      const agora = ganhos(mes, hoje).total
      const falta = agora - pago.total
      pago.total = agora
      return falta
    })
  }

  /** O imposto é um só sobre tudo o que se paga num mês. */
  const rendimentos = new Map<Mes, { bruto: number; inss: number; pensao: number; irrf: number }>()
  function irrfDoMes(mes: Mes, bruto: number, inss: number, pensao: number): number {
    const antes = rendimentos.get(mes) ?? { bruto: 0, inss: 0, pensao: 0, irrf: 0 }
    const agora = { bruto: antes.bruto + bruto, inss: antes.inss + inss, pensao: antes.pensao + pensao }
    const irrf =
      bruto > 0 ? Math.max(antes.irrf, irrfDe(agora.bruto, agora.inss, f.dependentes, agora.pensao)) : antes.irrf
    rendimentos.set(mes, { ...agora, irrf })
    return irrf - antes.irrf
  }

  const fgtsPct = f.vinculo === 'Jovem Aprendiz' ? 0.02 : 0.08

  /** Quem está de licença-maternidade recebe também a média do que ganhava além do salário, nos seis meses antes. */
  function mediaDaLicenca(mes: Mes) {
    if (f.licenca?.motivo !== 'maternidade') return 0
    const { inicio, fim } = f.licenca
    const dias = diasDoMes(mes)
    const avos = TRINTA.filter(avo =>
      dentro(avo === 30 ? dias.at(-1)! : (dias[avo - 1] ?? dias.at(-1)!), { de: inicio, ate: fim }),
    ).length
    const seis = [...pagos.keys()].filter(um => um < inicio.slice(0, 7)).slice(-6)
    const media = seis.length
      ? somaDe(seis, um => {
          const g = ganhos(um, pagos.get(um)!.quando)
          return g.extra + g.dsr + g.noturno
        }) / seis.length
      : 0
    return (media * avos) / 30
  }

  /** O do dia 20 é do salário contratual dos dias de vínculo. Prepara-se na véspera: o que só depois se soube não o impediu. */
  function adiantamentoEm(mes: Mes) {
    const [no19, no20] = [`${mes}-19`, `${mes}-20`]
    const fora =
      !f.adiantamento ||
      deFerias(no20) ||
      (f.licenca && sabeDaLicenca(f) <= no19 && dentro(no20, { de: f.licenca.inicio, ate: f.licenca.fim })) ||
      (f.saida && somarDias(f.saida.dia, 2) <= no19) ||
      f.admissao > `${mes}-15`
    if (fora) return 0
    const dias = diasDoMes(mes)
    const avos =
      f.admissao.startsWith(mes) && f.admissao.slice(8) > '01'
        ? Math.min(30, dias.length - Number(f.admissao.slice(8)) + 1)
        : 30
    const salario =
      (somaDe(TRINTA, avo => ganha(dias[avo - 1] ?? dias.at(-1)!, `${mes}-19`).salario) / 30) * (avos / 30)
    return Math.round((salario * f.adiantamento!) / 100)
  }

  function folha(mes: Mes, hoje: Dia) {
    const g = ganhos(mes, hoje)
    const vendidas = abonoAMais(hoje)
    const daLicenca = mediaDaLicenca(mes)
    const deAntes = atrasados(hoje) + daLicenca
    pagos.set(mes, { total: g.total, horas: g.extra + g.noturno, quando: hoje })
    const base = Math.round(g.total + deAntes)
    const ferias = dasFerias(mes)
    const inss = Math.max(0, inssDe(base + ferias.base) - ferias.inss)
    const pensao = f.pensao && f.pensao.desde <= mes ? f.pensao.valor : 0
    const irrf = irrfDoMes(proximaCompetencia(mes), base, inss, pensao)
    // O que se acerta de outros meses não é deste.
    const cheia = g.porMes + g.extra + g.dsr + g.noturno + daLicenca
    const familia = g.pagos + g.avosDeFerias > 0 && cheia <= TETO_DA_FAMILIA ? filhosEm(mes) * COTA : 0
    const daFicha = semSalario(mes) ? 0 : descontosDaFicha(mes)
    const divida = f.divida && f.divida.desde <= mes && mes <= f.divida.ate ? f.divida.valor : 0
    const adiantamento = adiantamentoEm(mes)
    const outros = pensao + daFicha + divida + adiantamento
    const sobra = base + Math.round(vendidas) + familia - inss - irrf - outros
    // O que não coube passa ao mês seguinte, que deixa sempre 30% do salário na mão.
    const doAnterior = Math.min(adiado, Math.max(0, Math.round(sobra - g.salario * 0.3)))
    adiado += Math.max(0, -sobra) - doAnterior
    const liquido = Math.max(0, sobra) - doAnterior
    const fgts = Math.round((base + ferias.base + (g.porMes * g.avosDoAcidente) / 30) * fgtsPct)
    return {
      g,
      deAntes,
      base,
      INSS: inss,
      IRRF: irrf,
      FGTS: fgts,
      'Salário-família': familia,
      Adiantamento: adiantamento,
      Descontos: outros,
      Líquido: liquido,
    }
  }

  /** Os meses que o INSS paga têm o abono dele; depois de um acidente de trabalho contam todos. */
  const contaNoDecimo = (mes: Mes, de: Dia, ate: Dia) =>
    diasDoMes(mes).filter(dia => dentro(dia, { de, ate }) && !(f.licenca?.motivo === 'inss-doenca' && doInss(dia)))
      .length >= 15
  const avosDoAno = (ano: string, de: Dia, ate: Dia) =>
    mesesEntre(`${ano}-01`, `${ano}-12`).filter(mes => contaNoDecimo(mes, de, ate)).length

  function bruto13(hoje: Dia, fim: Dia = '9999') {
    const fixa = ganha('2026-12-31', hoje).total
    const acabados = mesesEntre([f.admissao, '2026-01-01'].sort()[1]!.slice(0, 7), '2026-12').filter(
      mes =>
        diasDoMes(mes).at(-1)! < hoje &&
        diasDoMes(mes).filter(dia => dia >= f.admissao && !semTrabalho(dia)).length >= 15,
    )
    const porMes = fixa + mediaDasHoras(acabados, hoje, fixa)
    return Math.round((porMes * avosDoAno('2026', f.admissao, fim)) / 12)
  }
  function primeira(hoje: Dia) {
    const metade = Math.max(0, Math.round(bruto13(hoje) / 2) - adiantado13)
    adiantado13 += metade
    return { '13º, 1ª parcela': metade }
  }
  function anual(hoje: Dia) {
    const bruto = bruto13(hoje)
    const inss = inssDe(bruto)
    // A pensão que não se tira do 13º não lhe abate o imposto.
    const irrf = irrfDe(bruto, inss, f.dependentes)
    const pensao = f.pensao?.valor ?? 0
    const seAPensaoAbatesse = irrf - irrfDe(bruto, inss, f.dependentes, pensao)
    return {
      bruto,
      inss,
      irrf,
      seAPensaoAbatesse,
      '13º, 2ª parcela': bruto - Math.round(adiantado13) - inss - irrf,
      'FGTS do 13º': Math.round(bruto * fgtsPct),
    }
  }

  function acerto(hoje: Dia, pagaEm: Dia) {
    const { dia, motivo, aviso } = f.saida!
    const mes = dia.slice(0, 7)
    const g = ganhos(mes, hoje)
    const vendidas = abonoAMais(hoje)
    const salarial = Math.round(g.total + atrasados(hoje))
    const ferias = dasFerias(mes)
    const pensao = f.pensao && f.pensao.desde <= mes ? f.pensao.valor : 0
    const inss = Math.max(0, inssDe(salarial + ferias.base) - ferias.inss)
    const irrf = irrfDoMes(pagaEm.slice(0, 7), salarial, inss, pensao)

    const fixa = ganha(dia, hoje).total
    // Os doze meses de trabalho antes; de antes deste sistema não há horas.
    const meses = mesesEntre([f.admissao, somarMeses(dia, -12)].sort().at(-1)!.slice(0, 7), mes)
      .slice(0, -1)
      .filter(um => !diasDoMes(um).every(semTrabalho))
    // Contam como se pagaram.
    const horas = meses.length ? somaDe(meses, um => pagos.get(um)?.horas ?? 0) / meses.length : 0
    const porMes = fixa + horas
    const anos = TRINTA.filter(ano => somarMeses(f.admissao, ano * 12) <= dia).length
    const daLei = Math.min(90, 30 + 3 * anos)
    const deAviso =
      motivo === 'sem-justa-causa'
        ? daLei - (aviso ? 30 : 0)
        : motivo === 'acordo'
          ? Math.ceil(daLei / 2) - (aviso ? 15 : 0)
          : 0
    const fim = somarDias(dia, deAviso)
    const justa = motivo === 'justa-causa'
    const doAviso = (porMes * deAviso) / 30
    const avos = justa ? 0 : avosDoAno('2026', f.admissao, fim) + avosDoAno('2027', f.admissao, fim)
    const decimo = Math.round((porMes * avos) / 12)
    const inss13 = inssDe(decimo)
    const irrf13 = irrfDe(decimo, inss13, f.dependentes, pensao)

    const desde = feriasDesde(f)
    const completos = [1, 2, 3].filter(ano => somarDias(somarMeses(desde, ano * 12), -1) <= dia).length
    const direitoDe = (de: Dia) => {
      const faltas = (f.faltas ?? []).filter(falta => falta >= de && falta < somarMeses(de, 12)).length
      return feriasComFaltas(faltas)
    }
    const direitos = [0, 1, 2].slice(0, completos).map(ano => direitoDe(somarMeses(desde, ano * 12)))
    const porTirar = somaDe(direitos, um => um) - somaDe(recibos, ({ ferias: umas }) => umas.dias + umas.vendidos)
    const emDobro = somarMeses(desde, 24) <= dia ? Math.max(0, porTirar - somaDe(direitos.slice(1), um => um)) : 0
    const emCurso = somarMeses(desde, completos * 12)
    const proporcionais = justa ? 0 : (direitoDe(emCurso) * avosDasFerias(emCurso, fim)) / 12
    const dasNaoGozadas = ((porMes * (porTirar + emDobro + proporcionais)) / 30) * (4 / 3)

    const cheia = g.porMes + g.extra + g.dsr + g.noturno
    const familia = g.pagos + g.avosDeFerias > 0 && cheia <= TETO_DA_FAMILIA ? filhosEm(mes) * COTA : 0
    const divida = f.divida && f.divida.desde <= mes && mes <= f.divida.ate ? f.divida.valor : 0
    const vale = adiantamentoEm(mes)
    const avisoQueDeve = motivo === 'pedido-demissao' && !aviso ? fixa : 0
    // O que se deve à empresa não passa de uma remuneração; a pensão fica de fora desse teto.
    const outros = pensao + Math.min(porMes, descontosDaFicha(mes) + divida + vale + adiado + avisoQueDeve)
    const bruto = salarial + vendidas + familia + doAviso + decimo + dasNaoGozadas
    return {
      ...{
        g,
        salarial,
        inss,
        irrf,
        fixa,
        horas,
        deAviso,
        doAviso,
        avos,
        decimo,
        inss13,
        irrf13,
        porTirar,
        emDobro,
        proporcionais,
      },
      ...{ dasNaoGozadas, familia, outros, adiantado13 },
      // O que se adiantou do 13º e já não cabe no termo não se cobra nele.
      Acerto: Math.max(0, Math.round(bruto - inss - irrf - inss13 - irrf13 - adiantado13 - outros)),
    }
  }

  return { folha, pagarFerias, primeira, anual, acerto, ganhos }
}
