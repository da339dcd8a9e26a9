import { type Dia, diaDaSemana, diasEntre, type Mes, mesesEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { type Descanso, fimDe, podemComecar } from '../salarios/mundo'
import { ehFeriado, type Familia } from './verdade'

export const util = (dia: Dia): Dia =>
  [0, 6].includes(diaDaSemana(dia)) || ehFeriado(dia) ? util(somarDias(dia, 1)) : dia
export const umDia = (sorte: Sorteio, de: number, ate: number): Dia =>
  `${sorte.inteiro(de, ate)}-${String(sorte.inteiro(1, 12)).padStart(2, '0')}-${String(sorte.inteiro(1, 28)).padStart(2, '0')}`
const dia2026 = (sorte: Sorteio, de: Dia, ate: Dia) =>
  util(somarDias(de, sorte.inteiro(0, Math.max(0, diasEntre(de, ate)!))))
const mes = (sorte: Sorteio, de: number, ate: number): Mes => `2026-${String(sorte.inteiro(de, ate)).padStart(2, '0')}`

export const podeComecar = (dia: Dia): Dia => (podemComecar(dia) ? dia : podeComecar(somarDias(dia, 1)))

/** Três ou quatro destes fatos para cada família, mais os que a vida junta. */
export function sortearFamilias(sorte: Sorteio, quantas: number): Familia[] {
  return Array.from({ length: quantas }, (_, i): Familia => {
    const sim = (p: number) => sorte.chance(p)
    const admissao = sim(0.2) ? dia2026(sorte, '2026-01-12', '2026-07-20') : umDia(sorte, 2021, 2024)
    const aprendiz = sim(0.06)
    const meio = !aprendiz && sim(0.12)
    const base =
      aprendiz || meio
        ? sorte.inteiro(900, 1300) * 100
        : sorte.um([1650_00, 1800_00, 2100_00, 2450_00, 2900_00, 3600_00, 4700_00, 5600_00, 7000_00, 9500_00])
    const f: Familia = {
      id: `f${i}`,
      admissao,
      feriasDesde: admissao >= '2026' ? admissao : `${admissao.slice(5) > '10-01' ? 2024 : 2025}${admissao.slice(4)}`,
      salario: [{ desde: '2000-01-01', sabe: '2000-01-01', valor: base }],
    }
    if (aprendiz) f.vinculo = 'Jovem Aprendiz'
    if (aprendiz || meio) f.divisor = 125
    if (meio && sim(0.5)) f.noite = true
    if (sim(0.5)) f.dependentes = sorte.inteiro(1, 3)
    if (sim(0.4)) f.filhos = Array.from({ length: sorte.inteiro(1, 3) }, () => umDia(sorte, 2011, 2025))
    if (sim(0.2)) f.insalubridade = sorte.um([20, 40])
    else if (sim(0.25)) f.periculosidade = true
    const chegou = [admissao.slice(0, 7), '2026-01'].sort()[1]!
    const depois = (m: Mes) => (m < chegou ? chegou : m)
    if (sim(0.2) && !aprendiz) f.pensao = { desde: depois(mes(sorte, 1, 8)), valor: Math.round(base * 0.2) }
    if (sim(0.25))
      f.emprestimo = { desde: depois(mes(sorte, 1, 9)), valor: Math.round(base * 0.1), parcelas: sorte.inteiro(3, 18) }
    if (sim(0.2)) f.sindicato = 30_00
    if (sim(0.15)) {
      const desde = depois(mes(sorte, 1, 8))
      f.divida = { desde, ate: somarMeses(`${desde}-01`, sorte.inteiro(1, 4)).slice(0, 7), valor: 75_00 }
    }
    if (sim(0.3)) f.adiantamento = sorte.um([30, 40])
    if (sim(0.35)) f.gratificacao = { desde: depois(mes(sorte, 1, 7)), valor: sorte.um([250_00, 400_00, 600_00]) }
    if (sim(0.4))
      f.horas = Object.fromEntries(
        mesesEntre('2026-01', '2026-12').flatMap(m => (sim(0.35) ? [[m, { extra: sorte.inteiro(1, 9) * 60 }]] : [])),
      )
    if (sim(0.3))
      f.faltas = [
        ...new Set(
          Array.from({ length: sorte.inteiro(1, 4) }, () =>
            dia2026(sorte, [admissao, '2026-01-05'].sort()[1]!, '2026-12-20'),
          ),
        ),
      ].sort()

    const saida = sim(0.18) ? dia2026(sorte, [somarMeses(admissao, 4), '2026-03-01'].sort()[1]!, '2026-12-08') : null
    if (saida && saida <= '2026-12-12') {
      const motivo = sorte.um([
        'sem-justa-causa',
        'sem-justa-causa',
        'pedido-demissao',
        'acordo',
        'justa-causa',
      ] as const)
      const aviso =
        motivo !== 'justa-causa' && sim(0.5) && somarDias(saida, -30) > admissao ? somarDias(saida, -30) : undefined
      f.saida = { dia: saida, motivo, ...(aviso && { aviso }) }
    }
    const fim = f.saida?.dia ?? '2026-12-31'
    const ocupados: { de: Dia; ate: Dia }[] = []
    if (sim(0.2)) {
      const motivo = sorte.um(['maternidade', 'inss-doenca', 'inss-acidente'] as const)
      const inicio = dia2026(sorte, [somarDias(admissao, 20), '2026-02-02'].sort()[1]!, '2026-10-10')
      const ate = somarDias(inicio, motivo === 'maternidade' ? 119 : sorte.inteiro(17, 70))
      if (ate < somarDias(fim, -35)) {
        f.licenca = { motivo, inicio, fim: ate }
        // Nem sempre a família avisa logo; antes do 13º já se sabe.
        if (motivo !== 'maternidade' && sim(0.4))
          f.licenca.sabe = [somarDias(inicio, sorte.inteiro(10, 45)), '2026-11-20'].sort()[0]
        ocupados.push({ de: inicio, ate })
      }
    }
    const podeTirar = somarMeses(f.feriasDesde, 12)
    if (sim(0.55) && podeTirar < '2026-10-01') {
      const inicio = podeComecar(dia2026(sorte, [podeTirar, '2026-02-10'].sort()[1]!, '2026-10-20'))
      const vendidos = sim(0.4) ? 10 : 0
      const umas: Descanso = { inicio, dias: 30 - vendidos, vendidos, adianta13: sim(0.3) }
      const longe = ocupados.every(({ de, ate }) => somarDias(fimDe(umas), 5) < de || somarDias(ate, 40) < inicio)
      if (longe && fimDe(umas) < somarDias(fim, -40) && inicio < somarMeses(f.feriasDesde, 22)) f.ferias = [umas]
    }
    if (f.gratificacao && sim(0.5)) {
      const desde = mes(sorte, 2, 11)
      const sabe = `${desde}-${String(sorte.inteiro(1, 28)).padStart(2, '0')}`
      if (desde > f.gratificacao.desde && `${desde}-28` < fim)
        f.gratificacoes = [{ desde, sabe, valor: sorte.um([0, 300_00, 700_00, 1000_00]) }]
    }
    const livre = (dia: Dia) =>
      !ocupados.some(({ de, ate }) => de <= dia && dia <= ate) &&
      !f.ferias?.some(umas => umas.inicio <= dia && dia <= fimDe(umas))
    f.faltas = f.faltas?.filter(dia => livre(dia) && dia < fim && dia > admissao)
    if (sim(0.25)) {
      const dia = dia2026(sorte, [somarDias(admissao, 40), '2026-02-01'].sort()[1]!, '2026-09-25')
      if (dia < somarDias(fim, -60))
        f.salario.push({
          desde: dia,
          sabe: dia,
          valor: Math.round(base * 1.3),
          motivo: 'promocao',
          cargo: 'Supervisor',
        })
    }
    if (sim(0.4)) {
      const ultimo = f.salario.at(-1)!
      const sabe = dia2026(sorte, '2026-04-06', '2026-11-20')
      const desde = `${somarMeses(sabe, -sorte.inteiro(0, 5)).slice(0, 7)}-01`
      if (desde > ultimo.desde && desde > admissao && sabe < somarDias(fim, -35) && desde >= '2026-01-01')
        f.salario.push({ desde, sabe, valor: Math.round(ultimo.valor * 1.06), motivo: 'dissidio' })
    }
    return f
  })
}
