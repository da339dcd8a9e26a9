/*
 * Carries out the trash actions on one expense: exclude, restore or erase for good. agirNaLixeira
 * receives the validated input and picks the path; the first two end in mudarADespesa, while the
 * last hands over to apagarDeVez. Every path settles its refusals before changing anything.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { competenciaDaDespesa, type Despesa } from '@/data/lancamentos/despesa'
import { recusaDoMotivo } from '@/faturamento/aprovar/alcadaDoFaturamento'
import { exigirAcao } from '@/faturamento/servidor/faturaNaMesa'
import { type DespesaNaMesa, mudarADespesa } from '../../servidor/despesaNaMesa'
import { montarExclusao, montarRestauracao } from '../exclusaoDoLancamento'
import { recusaDaExclusao, recusaDaRestauracao } from '../recusas'
import { apagarDeVez } from './apagarDeVez'
import { fonteDesfeita } from './fonteDesfeita'

/**
 * The default lets a restore come without a motive; the other two actions still put the trimmed
 * text through recusaDoMotivo, here or in apagarDeVez.
 */
export const entradaDaLixeira = z.object({
  acao: z.enum(['excluir', 'restaurar', 'apagar-de-vez']),
  motivo: z.string().trim().max(2_000).default(''),
})

const lerFechadoAte = async ({ t, ator }: DespesaNaMesa) =>
  (await t.ler<{ fechadoAte?: string }>(`orgs/${ator.orgId}/config/dp`))?.fechadoAte

async function excluir(mesa: DespesaNaMesa, motivo: string): Promise<void> {
  const { ator, despesa } = mesa
  exigirAcao(ator, 'excluir')
  recusarSe(recusaDaExclusao(despesa, await lerFechadoAte(mesa)) ?? recusaDoMotivo(motivo))
  // statusAnterior must be taken before the status becomes Cancelada, because fonteDesfeita later
  // uses it to recognise an expense that was cancelled before it was trashed.
  const exclusao = montarExclusao({
    motivo,
    por: ator.nome || ator.email || '',
    porUid: ator.uid,
    em: agoraEmISO(),
    statusAnterior: despesa.status,
  })
  // A já cancelada guarda o dia do cancelamento: senão voltaria aos saldos do intervalo.
  const cancelamento = despesa.status !== 'Cancelada' && { canceladaEm: exclusao.em, canceladaPor: exclusao.por }
  // For an expense already cancelled, cancelamento is false and spreading it adds no fields, so
  // this change carries no new canceladaEm or canceladaPor.
  mudarADespesa(mesa, { status: 'Cancelada', ...cancelamento, exclusao })
}

async function restaurar(mesa: DespesaNaMesa): Promise<void> {
  const { ator, despesa } = mesa
  recusarSe(recusaDaRestauracao(despesa, competenciaDaDespesa(despesa), await lerFechadoAte(mesa)))
  // Runs after the refusals above because it may need further reads, of a severance, a purchase or
  // other accounts.
  recusarSe(await fonteDesfeita(mesa))
  mudarADespesa(mesa, montarRestauracao<Despesa['status']>('despesas', despesa, { em: agoraEmISO(), por: ator.nome }))
}

export async function agirNaLixeira(mesa: DespesaNaMesa, { acao, motivo }: z.output<typeof entradaDaLixeira>) {
  const { despesa } = mesa
  if (acao === 'excluir') await excluir(mesa, motivo)
  else if (acao === 'restaurar') await restaurar(mesa)
  else apagarDeVez(mesa, { colecao: 'despesas', doc: despesa, contraparte: despesa.fornecedorNome ?? '', motivo })
}
