import { type Dia, diaDaSemana, diasDoMes, type Mes, mesesEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { avosDoMes, criarContas, repousoDe, type TabelasEm } from '../salarios/contas'
import { DE_2026, divisorEm } from '../salarios/leis'
import { type Descanso, type Fato, FERIADOS, fimDe, naData, type Saida } from '../salarios/mundo'

/* O que ganha cada família, e o que se lhe desconta. */

export interface Mudanca extends Fato<number> {
  motivo?: 'aumento' | 'promocao' | 'dissidio'
  cargo?: string
}

export interface Familia {
  id: string
  admissao: Dia
  /** Chegou a este sistema com as férias de um ano por tirar. */
  feriasDesde: Dia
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

const TRINTA = Array.from({ length: 30 }, (_, i) => i + 1)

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

/** No dia seguinte, se não se disser outro. */
export const sabeDaLicenca = ({ licenca }: Familia): Dia => licenca!.sabe ?? somarDias(licenca!.inicio, 1)

const dentro = (dia: Dia, { de, ate }: { de: Dia; ate: Dia }) => de <= dia && dia <= ate

export function contasDe(f: Familia, tabelasEm: TabelasEm = () => DE_2026) {
  const divisorDela = (dia: Dia) => Math.min(f.divisor ?? 220, divisorEm(dia))
  const ganha = (dia: Dia, sabidoAte: Dia) => {
    const salario = naData(f.salario, dia, sabidoAte)
    const insalubridade = f.insalubridade ? Math.round((tabelasEm(dia, sabidoAte).minimo * f.insalubridade) / 100) : 0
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
    const { pagos, ferias, inss, media } = avosDoMes(f, mes, deFerias, dia => doInss(dia, sabidoAte))
    const [salario, risco, gratificacao] = (['salario', 'risco', 'gratificacao'] as const).map(
      qual => (media(dia => ganha(dia, sabidoAte)[qual]) * pagos) / 30,
    ) as [number, number, number]
    const porMes = media(dia => ganha(dia, sabidoAte).total)
    const daHora = (dia: Dia) => porMes / divisorDela(dia) / 60
    const turnos = turnosDe(f, mes).filter(({ dia }) => dia <= sabidoAte)
    const extra = somaDe(turnos, um => um.aMais * daHora(um.dia) * 1.5)
    const dsr = repousoDe(extra, mes, ehFeriado)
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
    return {
      ...{ pagos, salario, risco, gratificacao, extra, dsr, noturno, faltas, porMes, horas: extra + noturno },
      // O INSS paga os dias do acidente de trabalho, e a empresa o FGTS deles.
      soNoFgts: f.licenca?.motivo === 'inss-acidente' ? (porMes * inss) / 30 : 0,
      avosDeFerias: ferias,
      avosDoInss: inss,
      total: salario + risco + gratificacao + extra + dsr + noturno - faltas,
    }
  }

  /** Pela hora de quem ganha tanto por mês; na média não entra o DSR. */
  const mediaDasHoras = (meses: readonly Mes[], { porMes, sabidoAte }: { porMes: number; sabidoAte: Dia }) => {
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

  const contas = criarContas({
    ...{ ...f, faltas: f.faltas ?? [], aprendiz: f.vinculo === 'Jovem Aprendiz', tabelasEm },
    ...{ ganha: (dia, sabidoAte) => ganha(dia, sabidoAte).total, ganhos, mediaDasHoras, descontosDaFicha, semTrabalho },
    // Os meses que o INSS paga têm o abono dele; depois de um acidente de trabalho contam todos.
    foraDoDecimo: dia => f.licenca?.motivo === 'inss-doenca' && doInss(dia),
  })
  let adiado = 0

  function salarioFamilia(mes: Mes, g: ReturnType<typeof ganhos>, hoje: Dia, aMais = 0) {
    const [teto, cota] = tabelasEm(mes, hoje).familia
    const ultimo = diasDoMes(mes).at(-1)!
    const filhos = (f.filhos ?? []).filter(nasceu => nasceu <= ultimo && somarMeses(nasceu, 14 * 12) > ultimo)
    // O que se acerta de outros meses não é deste.
    const cheia = g.porMes + g.extra + g.dsr + g.noturno + aMais
    if (g.pagos + g.avosDeFerias === 0 || cheia > teto) return 0
    // No mês em que o benefício acaba, quem a paga é o INSS.
    const fim = f.saida?.dia.startsWith(mes) ? f.saida.dia : ultimo
    if (doInss(`${mes}-01`, hoje) && !doInss(fim, hoje)) return 0
    return Math.round((filhos.length * cota * (g.pagos + g.avosDeFerias + g.avosDoInss)) / 30)
  }

  /** Quem está de licença-maternidade recebe também a média do que ganhava além do salário, nos seis meses antes. */
  function mediaDaLicenca(mes: Mes) {
    if (f.licenca?.motivo !== 'maternidade') return 0
    const { inicio, fim } = f.licenca
    const dias = diasDoMes(mes)
    const avos = TRINTA.filter(avo =>
      dentro(avo === 30 ? dias.at(-1)! : (dias[avo - 1] ?? dias.at(-1)!), { de: inicio, ate: fim }),
    ).length
    const seis = [...contas.pagos.keys()].filter(um => um < inicio.slice(0, 7)).slice(-6)
    const media = seis.length
      ? somaDe(seis, um => {
          const g = ganhos(um, contas.pagos.get(um)!.quando)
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

  const pensaoEm = (mes: Mes) => (f.pensao && f.pensao.desde <= mes ? f.pensao.valor : 0)
  const dividaEm = (mes: Mes) => (f.divida && f.divida.desde <= mes && mes <= f.divida.ate ? f.divida.valor : 0)

  function folha(mes: Mes, hoje: Dia) {
    const [pensao, daLicenca] = [pensaoEm(mes), mediaDaLicenca(mes)]
    const feita = contas.folha(mes, hoje, { pensao, aMais: daLicenca })
    const { g, base, abono, INSS, IRRF } = feita
    const familia = salarioFamilia(mes, g, hoje, daLicenca)
    const outros = pensao + feita.daFicha + dividaEm(mes) + adiantamentoEm(mes)
    const sobra = base + abono + familia - INSS - IRRF - outros
    // O que não coube passa ao mês seguinte, que deixa sempre 30% do salário na mão.
    const doAnterior = Math.min(adiado, Math.max(0, Math.round(sobra - g.salario * 0.3)))
    adiado += Math.max(0, -sobra) - doAnterior
    return { ...feita, 'Salário-família': familia, Descontos: outros, Líquido: Math.max(0, sobra) - doAnterior }
  }

  return {
    ...{ folha, pagarFerias: contas.pagarFerias, primeira: contas.primeira },
    anual: (hoje: Dia) => contas.anual(hoje, f.pensao?.valor),
    acerto(hoje: Dia, pagaEm: Dia) {
      const mes = f.saida!.dia.slice(0, 7)
      return contas.acerto(hoje, pagaEm, {
        ...{ pensao: pensaoEm(mes), deve: dividaEm(mes) + adiantamentoEm(mes) + adiado },
        recebe: g => salarioFamilia(mes, g, hoje),
      })
    },
  }
}
