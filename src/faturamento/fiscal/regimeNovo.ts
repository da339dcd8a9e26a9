/*
 * Compares the tax regime two invoices fall under, each at the end of its own month, and words a
 * warning when they differ. The wording depends on whether another company now bills or the same
 * one changed regime.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import type { Empresa } from '@/cadastro/tipos'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { desdeQuandoVale, naData } from '@/data/passado/passado'
import { regimeDaEmpresa } from './regimeDaEmpresa'

interface QuemFatura {
  empresa: Empresa | null
  competencia: Mes
}

/**
 * Reads the company as it stood on the last day of the month, so a change made halfway through
 * already counts for that month.
 */
const regimeNoMes = ({ empresa, competencia }: QuemFatura) =>
  regimeDaEmpresa(empresa && naData(empresa, ultimoDiaDoMes(competencia)))

/** De outro regime, o cliente retém outros tributos; nulo se é o mesmo da fatura anterior, ou se não se sabe. */
export function avisoDoRegimeNovo(agora: QuemFatura, anterior: QuemFatura): string | null {
  const { empresa, competencia } = agora
  const [regime, era] = [regimeNoMes(agora), regimeNoMes(anterior)]
  if (!empresa || !regime || !era || regime.id === era.id) return null
  if (empresa.id !== anterior.empresa?.id)
    return `a empresa que fatura agora é do ${regime.rotulo}, e a de antes era do ${era.rotulo} — confira as retenções`
  const mudou = ['regimeTributario', 'anexoSimples']
    .map(campo => desdeQuandoVale(empresa, campo, ultimoDiaDoMes(competencia)))
    .filter(dia => dia !== SEMPRE)
  // The later of the two fields' dates wins, cut to its month: 2025-03-10 gives 2025-03. If
  // neither field has a dated change, the invoice's own month stands in.
  const desde = mudou.sort().at(-1)?.slice(0, 7) ?? competencia
  return `a empresa passou a ${regime.rotulo} em ${mesBr(desde)} — confira as retenções`
}
