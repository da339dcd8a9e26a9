/*
 * Seeds the fictitious data of a demonstration environment at a super admin's request, for one
 * module or for all of them. The checks on the actor and the environment run first, then a turn
 * taken under that environment keeps two seedings from overlapping. What the seeding returns goes
 * back to the caller as it is.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { Vez } from '@nuvem/servidor/vez'
import { z } from 'zod'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { type Semeadura, semearDemonstracao } from '@/plataforma/servidor/demonstracao/semear'
import { conferirQuemAtende } from '@/plataforma/servidor/equipeNoCliente'
import type { Ambiente } from '@/sessao/tipos'
import { MODULOS_DA_DEMONSTRACAO, type ModuloDaDemonstracao } from '../modulosDaDemonstracao'

const MODULOS = Object.keys(MODULOS_DA_DEMONSTRACAO) as [ModuloDaDemonstracao, ...ModuloDaDemonstracao[]]

/** Traz os exemplos de um ambiente de demonstração para o dia de hoje. Num de cliente, misturá-los-ia aos dados dele. */
export default funcao({
  entrada: z.object({
    acao: z.literal('semear'),
    orgId: umId,
    modulo: z.enum(MODULOS).optional(),
  }),
  quem: ({ isSuperAdmin }) => isSuperAdmin,
  async executar({ orgId, modulo }, contexto): Promise<Semeadura> {
    const { ator, banco } = contexto
    conferirQuemAtende(ator, orgId)
    const ambiente = await banco.ler<Ambiente>(`orgs/${orgId}`)
    if (!ambiente?.demonstracao) throw recusa('Só um ambiente de demonstração recebe dados fictícios.')
    const vez = await Vez.tomar(banco, `orgs/${orgId}/vezes_da_demonstracao/semear`)
    if (!vez) throw recusa('Esta demonstração já está sendo semeada. Espere um pouco.')
    try {
      const dia = hoje()
      const semeadura = await semearDemonstracao(contexto, orgId, dia, modulo)
      // Only a full seeding moves the date: after a single module, the others may still hold
      // examples from an earlier day.
      if (!modulo) await banco.atualizar(`orgs/${orgId}`, { exemplosDe: dia })
      return semeadura
    } finally {
      // Sits in `finally` so that a seeding that throws still gives the turn back.
      await vez.soltar()
    }
  },
})
