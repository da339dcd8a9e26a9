/*
 * Finds the differences that one new table caused for two or more people and tells each kind in a
 * single sentence. The people are then split in two: those left with nothing else to settle, and
 * those who still need individual attention, without the differences already told. The received
 * list is not changed, since a trimmed person is a copy.
 */
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { DeTodos, OutraDiferenca, PessoaComDiferencas } from './tipos'

const FRASES: Record<DeTodos, (mes: string) => { oQue: string; como: string }> = {
  folha: mes => ({
    oQue: `a folha de ${mes}`,
    como: 'Para o acertar de uma vez, aperte "Reabrir a competência" e feche-a de novo para "Todo mundo".',
  }),
  decimo: mes => ({
    oQue: `o 13º de ${mes.slice(-4)}`,
    como: 'Para o acertar de uma vez, abra "13º salário", reabra o 13º completo e feche-o de novo para "Todo mundo".',
  }),
}

function fraseDeTodos(tipo: DeTodos, mes: string, delas: readonly OutraDiferenca[], quantas: number): string {
  const { oQue, como } = FRASES[tipo](mes)
  // Each direction is summed apart, so opposite differences do not cancel out: de 5000 and para
  // 4200 add 800 to the first sum and 0 to the second. A sum of zero drops out of the sentence.
  const soma = (sinal: 1 | -1) => somaDe(delas, ({ de, para }) => Math.max(0, sinal * (de - para)))
  const valores = [
    soma(1) && `${formatarCentavos(soma(1))} a mais`,
    soma(-1) && `${formatarCentavos(soma(-1))} a menos`,
  ].filter(Boolean)
  return `Depois de fechar ${oQue} saiu outra tabela do INSS ou do imposto: a ${pluralizar(quantas, 'pessoa', 'pessoas')} reteve-se ${valores.join(', e a outras ')}. ${como}`
}

const semNada = ({ propostas, outras, faltasComBatidas, saiuDaConta }: PessoaComDiferencas): boolean =>
  !propostas.length && !outras.length && !faltasComBatidas.length && !saiuDaConta

/** O que a mesma tabela muda a mais de uma pessoa diz-se uma vez, e acerta-se com todas; na lista fica o que é de cada uma. */
export function separarOQueEDeTodos(itens: readonly PessoaComDiferencas[], competencia: string) {
  const frases: string[] = []
  const deMuitos = new Set<DeTodos>()
  for (const tipo of Object.keys(FRASES) as DeTodos[]) {
    const pessoas = itens.map(({ outras }) => outras.filter(({ deTodos }) => deTodos === tipo)).filter(d => d.length)
    // A kind that touches a single person stays in that person's own list.
    if (pessoas.length < 2) continue
    deMuitos.add(tipo)
    frases.push(fraseDeTodos(tipo, mesBr(competencia), pessoas.flat(), pessoas.length))
  }
  const soIsso: PessoaComDiferencas[] = []
  const deCadaUma: PessoaComDiferencas[] = []
  for (const d of itens) {
    const outras = d.outras.filter(({ deTodos }) => !deTodos || !deMuitos.has(deTodos))
    // Equal lengths mean nothing was taken out, so the person goes on untouched, even one who had
    // no differences at all.
    if (outras.length === d.outras.length) deCadaUma.push(d)
    else if (semNada({ ...d, outras })) soIsso.push(d)
    else deCadaUma.push({ ...d, outras })
  }
  return { frases, soIsso, deCadaUma }
}
