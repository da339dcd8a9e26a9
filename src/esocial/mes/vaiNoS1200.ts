/*
 * Decides whether a person belongs in the S-1200 of a given month and, if not, gives the type and
 * the reason to show. The category is judged first, then the admission, then the departure, and
 * the first obstacle found is the answer. Months are compared as "YYYY-MM" text, which sorts in
 * calendar order.
 */
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { dataDaSaida, desligadaAte } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { categoriaDoTrabalhador } from '../admissao/categoria'

type ForaDoS1200 = 'freelancer' | 'fora' | 'estagiario' | 'admitido_depois' | 'desligado' | 'desligado_antes'
/**
 * `vai` discriminates the union: a reason exists only on refusal, a category only on inclusion.
 */
type Veredito =
  { vai: false; tipo: ForaDoS1200; motivo: string } | { vai: true; categoria: string; aviso: string | null }

const fora = (tipo: ForaDoS1200, motivo: string): Veredito => ({ vai: false, tipo, motivo })

/** `saidasAte` é o último mês cujas saídas contam; sem ele, o da competência. */
export function vaiNoS1200(guardada: Funcionario, competencia: Mes, saidasAte: Mes = competencia): Veredito {
  // The checks below use the record as it stands for this month's contract, not the stored one, so
  // dates and category belong to the same contract.
  const ficha = noContratoDoMes(guardada, competencia)
  const { vai, categoria, motivo, aviso } = categoriaDoTrabalhador(ficha)
  if (vai === 'contribuinte_individual')
    return fora('freelancer', 'Prestador (freelancer) não é empregado — não vai no S-1200 como empregado (regra 17).')
  if (vai === 'fora') return fora('fora', motivo ?? '')
  if (vai === 'sem_vinculo')
    return fora(
      'estagiario',
      'Estagiário: a remuneração dele depende do S-2300 (cadastro de trabalhador sem vínculo), que o sistema ainda não monta — neste mês ela fica com o contador. Não trava o fechamento da empresa.',
    )
  const { admissao = '' } = ficha
  // Admission on 2025-03-20 still enters 2025-03, because only the month counts. A missing date
  // becomes '', which sorts before any month and passes.
  if (admissao.slice(0, 7) > competencia)
    return fora(
      'admitido_depois',
      `Admitido em ${diaBr(admissao)}, depois desta competência — não há S-1200 antes da admissão.`,
    )
  const saida = dataDaSaida(ficha)
  // A departure after `saidasAte` doesn't count yet: for 2025-03, leaving on 2025-04-02 still goes
  // in, unless saidasAte is 2025-04.
  if (!saida || saida.slice(0, 7) > saidasAte || !desligadaAte(ficha, saida))
    return { vai: true, categoria: categoria!, aviso: aviso ?? null }
  // Later departures have already returned, so what isn't in the month of `saidasAte` is earlier:
  // 2025-02-10 against 2025-03 gives 'desligado_antes'.
  return saida.startsWith(saidasAte)
    ? fora(
        'desligado',
        `Desligado em ${diaBr(saida)}: a remuneração do mês do desligamento vai no S-2299 (termo de rescisão), não no S-1200 — mandar nos dois declarava o saldo de salário em dobro.`,
      )
    : fora(
        'desligado_antes',
        `Desligado em ${diaBr(saida)}, antes desta competência — não há S-1200 depois do desligamento.`,
      )
}
