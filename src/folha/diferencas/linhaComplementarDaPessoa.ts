/*
 * Decides whether a complementary payroll can pay one person's differences, and returns either the
 * line or the reason there is none. The proposals are narrowed first by the choice about leave,
 * then by the year in which withheld tax can still be given back. What is left goes to
 * `linhaDaComplementar` with the person's record, the charges and the other payments of the month,
 * and the amounts are worked out there. Posting to the following month uses the same choice about
 * leave, so a change to it affects both routes.
 */
import { fgtsPctDaPessoa } from '@/cadastro/empresas/encargos'
import { mesmoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import type { ContextoDaFolha } from '../calculo/contexto'
import { outrosPagamentosNoMes, type Pagamentos, somaDasComplementares } from '../calculo/outrosPagamentos'
import { type FolhaFechada, linhaDaPessoa, pessoaReabertaNaFolha } from '../folhaFechada'
import { fichaDoIrrf } from '../tabelas/deducoesDaFicha'
import { type Acerto, AINDA_NO_ACERTO, termoPorRefazer } from './acertos'
import { devolveImposto, IMPOSTO_DE_OUTRO_ANO, passouDoAno } from './devolucaoDoImposto'
import { ehAFavor, linhaDaComplementar } from './linhaDaComplementar'
import type { LinhaDaComplementar, PessoaComDiferencas, PropostaDeDiferenca } from './tipos'

export interface EscolhaDoAfastamento {
  podeAfastamento: boolean
  /** Para quem se marcou "com o acerto do afastamento". */
  comAfastamento: ReadonlySet<string>
}

export const ehDoAfastamento = ({ causa }: PropostaDeDiferenca): boolean => causa === 'afastamento'

export const propostasEscolhidas = (d: PessoaComDiferencas, escolha: EscolhaDoAfastamento): PropostaDeDiferenca[] =>
  d.propostas.filter(
    proposta => !ehDoAfastamento(proposta) || (escolha.podeAfastamento && escolha.comAfastamento.has(d.funcionarioId)),
  )

export const REABERTA_SOZINHA = 'Está reaberta sozinha: a diferença entra na conta dela ao fechar de novo.'

/**
 * The two answers differ in what the reader can do: with the permission, ticking the box is
 * enough; without it, ticking changes nothing.
 */
const soOAfastamento = (podeAfastamento: boolean): string =>
  podeAfastamento
    ? 'Só tem o acerto do afastamento, que ficou de fora (marque "com o acerto do afastamento" para incluir).'
    : 'Só tem o acerto do afastamento, e ele só entra com a permissão "Recalcular por afastamento o mês já pago" (Usuários & Permissões).'

export interface ComplementarEmPreparo extends EscolhaDoAfastamento {
  contexto: Pick<ContextoDaFolha, 'quadro' | 'encargosDe' | 'baseLegal' | 'empresas' | 'registros'>
  fechada: FolhaFechada
  pagamentoEm: Dia
  acertos: ReadonlyMap<string, Acerto[]>
  /** O que foi pago no mês do pagamento. */
  pagamentos: Pagamentos
}

export interface CandidataDaComplementar {
  d: PessoaComDiferencas
  linha: LinhaDaComplementar | null
  /** Por que não se paga, ou o que ficou de fora. */
  motivo: string | null
  /**
   * Looks at all the proposals, chosen or not, so it stays true when the leave was left out.
   */
  temAfast: boolean
}

export function linhaComplementarDaPessoa(
  d: PessoaComDiferencas,
  preparo: ComplementarEmPreparo,
): CandidataDaComplementar {
  const { contexto, fechada, pagamentoEm, acertos, pagamentos } = preparo
  const { funcionarioId } = d
  const temAfast = d.propostas.some(ehDoAfastamento)
  const semLinha = (motivo: string) => ({ d, linha: null, motivo, temAfast })
  const paga = linhaDaPessoa(fechada, funcionarioId)
  const escolhidas = propostasEscolhidas(d, preparo)
  // This check must come before the ones on tax, which read the paid line to know its year.
  if (!paga) return semLinha('Não está no fechamento desta empresa.')
  if (pessoaReabertaNaFolha(fechada, funcionarioId)) return semLinha(REABERTA_SOZINHA)
  if (termoPorRefazer(acertos.get(funcionarioId))) return semLinha(AINDA_NO_ACERTO)
  // Someone with no proposals at all passes through here and is answered by `linhaDaComplementar`.
  if (temAfast && !escolhidas.length) return semLinha(soOAfastamento(preparo.podeAfastamento))
  const propostas = escolhidas.filter(proposta => !(devolveImposto(proposta) && passouDoAno(paga, pagamentoEm)))
  const ressalva = propostas.length < escolhidas.length ? IMPOSTO_DE_OUTRO_ANO : null
  // If a tax refund is dropped but something in the person's favour remains, the line is still
  // paid and the caveat goes with it. If only discounts remain, or nothing, the caveat itself is
  // the reason for not paying.
  if (ressalva && !propostas.some(ehAFavor)) return semLinha(ressalva)

  const ficha: Partial<Funcionario> = contexto.quadro.get(funcionarioId) ?? {}
  const encargos = contexto.encargosDe(d.empresaId)
  // Only settlements that still stand and went through a complementary payroll count. Several may
  // point to the same one, so repeats are removed before adding up; otherwise its INSS would be
  // counted more than once.
  const jaPagas =
    acertos.get(funcionarioId)?.flatMap(({ vale, naComplementar }) => (vale && naComplementar) || []) ?? []
  // Two dates are at work here: the FGTS rate follows the month being corrected, while the income
  // tax deductions and the other payments follow the payment. Paid on 2024-06-05 for 2024-04, the
  // tax looks at 2024-06.
  const { linha, motivo } = linhaDaComplementar(
    {
      competencia: fechada.competencia,
      pagamentoEm,
      linha: paga,
      propostas,
      fgtsPct: fgtsPctDaPessoa(encargos, ficha, fechada.competencia, contexto.baseLegal),
      inssPatronalPct: encargos.inssPatronalPct,
      ...fichaDoIrrf(naData(ficha, pagamentoEm)),
      outrosNoMes: outrosPagamentosNoMes({
        ...pagamentos,
        mesDoPagamento: pagamentoEm.slice(0, 7),
        funcionarioId,
        func: ficha,
        doMesmoEmpregador: mesmoEmpregador(contexto.empresas, fechada.empresaId ?? d.empresaId),
        ficha: contexto.registros.funcionarios.find(({ id }) => id === funcionarioId),
      }),
      jaComplementado: somaDasComplementares([...new Set(jaPagas)]),
    },
    contexto.baseLegal,
  )
  // A refusal from the calculation takes precedence over the caveat, which shows only when the
  // calculation gives no reason of its own.
  return { d, linha, motivo: motivo ?? ressalva, temAfast }
}
