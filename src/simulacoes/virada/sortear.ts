import { diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { podeComecar, umDia, util } from '../familias/sortear'
import type { Familia } from '../familias/verdade'
import { type Descanso, fimDe } from '../salarios/mundo'
import { tabelasEm } from './leis'

const COMECA = '2026-10-05'
const VIRADA = '2027-01-01'
/** Quem ganha o mínimo recebe o novo no dia seguinte ao de ele sair. */
const SABE_DO_MINIMO = '2027-01-05'

const PAPEIS = ['vigilante', 'vigilante', 'vigilante', 'porteiro', 'limpeza', 'limpeza', 'supervisor', 'escritorio']
const SAIDAS = ['2026-12-14', '2026-12-30', '2027-01-02', '2027-01-02', '2027-01-11', '2027-02-05', '2027-03-22']
/** A maior parte sai de férias à volta do ano novo. */
const FESTAS = ['2026-12-07', '2026-12-14', '2026-12-21', '2027-01-04', '2027-01-04', '2027-01-11', '2027-01-18']

/** Quem trabalha numa empresa de vigilância, e o que lhe acontece de outubro a abril; a limpeza ganha o mínimo. */
export function sortearGente(sorte: Sorteio, quantas: number): Familia[] {
  const sim = (p: number) => sorte.chance(p)
  return Array.from({ length: quantas }, (_, i): Familia => {
    const nova = i > 5 && sim(0.12)
    const admissao = nova ? util(somarDias(COMECA, sorte.inteiro(0, 170))) : umDia(sorte, 2019, 2025)
    const papel = sorte.um(PAPEIS)
    const minimo = tabelasEm(admissao, admissao).minimo
    const base =
      { vigilante: 2134_00, porteiro: 1852_00, limpeza: minimo, supervisor: 4180_00 }[papel] ??
      sorte.um([3300_00, 5600_00, 8200_00])
    const f: Familia = {
      id: `${papel}${i}`,
      admissao,
      feriasDesde: admissao >= '2025' ? admissao : `2025${admissao.slice(4)}`,
      salario: [{ desde: '2000-01-01', sabe: '2000-01-01', valor: base }],
    }
    if (papel === 'vigilante') f.periculosidade = true
    if (papel === 'limpeza' && sim(0.6)) f.insalubridade = sorte.um([20, 40])
    if (sim(0.4)) f.dependentes = sorte.inteiro(1, 3)
    if (sim(0.5)) f.filhos = Array.from({ length: sorte.inteiro(1, 3) }, () => umDia(sorte, 2012, 2025))
    if (sim(0.08) && !nova) f.pensao = { desde: '2026-10', valor: Math.round(base * 0.2) }
    if (sim(0.15)) {
      const desde = nova ? somarMeses(admissao, 1).slice(0, 7) : '2026-10'
      f.emprestimo = { desde, valor: Math.round(base * 0.1), parcelas: 24 }
    }

    const saiEm = sim(0.16) && sorte.um(SAIDAS)
    if (saiEm && somarDias(saiEm, -100) > admissao) {
      const motivo = sorte.um(['sem-justa-causa', 'sem-justa-causa', 'pedido-demissao', 'acordo'] as const)
      f.saida = { dia: saiEm, motivo, ...(motivo !== 'acordo' && sim(0.4) && { aviso: somarDias(saiEm, -30) }) }
    }
    const fim = f.saida?.dia ?? '2027-04-30'

    const [de, ate] = [
      [somarMeses(f.feriasDesde, 12), '2026-11-16'].sort()[1]!,
      [somarDias(somarMeses(f.feriasDesde, 24), -32), '2027-03-20'].sort()[0]!,
    ]
    if (!nova && de < ate && sim(0.6)) {
      const alvo = sim(0.7) ? sorte.um(FESTAS) : somarDias(de, sorte.inteiro(0, diasEntre(de, ate)!))
      const inicio = podeComecar([de, alvo, ate].sort()[1]!)
      const vendidos = sim(0.3) ? 10 : 0
      const umas: Descanso = { inicio, dias: 30 - vendidos, vendidos, adianta13: inicio >= VIRADA && sim(0.3) }
      if (fimDe(umas) < somarDias(fim, -3) && fimDe(umas) < somarMeses(f.feriasDesde, 24)) f.ferias = [umas]
    }
    if (sim(0.15)) {
      const faltou = util(somarDias(COMECA, sorte.inteiro(0, 190)))
      const deFerias = f.ferias?.some(umas => umas.inicio <= faltou && faltou <= fimDe(umas))
      if (faltou > admissao && faltou < fim && !deFerias) f.faltas = [faltou]
    }
    const { minimo: novo } = tabelasEm(VIRADA, SABE_DO_MINIMO)
    if (base < novo && fim > SABE_DO_MINIMO)
      f.salario.push({ desde: VIRADA, sabe: SABE_DO_MINIMO, valor: novo, motivo: 'aumento' })
    return f
  })
}
