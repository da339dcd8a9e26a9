import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { caminhoDaFicha } from '@/cadastro/servidor/fichas'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { trabalhaSoPorDiaria, vinculoPj } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { Lotacao } from '@/escalas/tipos'
import type { RespostaDoPortalMeu } from '../tipos'

/** Quem está no portal, e o que as partes dele leem: só da própria pessoa. */
export interface QuemPedeNoPortal {
  contexto: Contexto
  ambiente: string
  uid: string
  ficha: Funcionario
  /** Sem ele, de quem saiu ou agora só vem por diária, ficam os papéis: não se promete salário, férias nem vale. */
  temEmprego: boolean
  hoje: string
  agora: string
}

export type ParteDoPortal<Dados> = (quem: QuemPedeNoPortal, mes: string) => Promise<RespostaDoPortalMeu<Dados>>

/** Quem já está contratado para um dia que vem também o tem, como os outros que ainda não começaram. */
async function temEmpregoEm(dia: Dia, ficha: Funcionario, { banco, ator }: Contexto): Promise<boolean> {
  if (!estaAtivaEm(ficha, dia)) return false
  const lotacoes = await banco.buscar<Lotacao>(`orgs/${ator.orgId}/escalas`, {
    filtros: [['funcionarioId', '==', ficha.id]],
  })
  return [naData(ficha, dia), ficha].some(
    pessoa => pessoa.vinculo !== vinculoPj && !trabalhaSoPorDiaria(pessoa, lotacoes),
  )
}

export async function emNomeDe(ficha: Funcionario, contexto: Contexto): Promise<QuemPedeNoPortal> {
  const { orgId: ambiente, uid } = contexto.ator
  const dia = hoje()
  const temEmprego = await temEmpregoEm(dia, ficha, contexto)
  return { contexto, ambiente, uid, ficha, temEmprego, hoje: dia, agora: agoraEmISO() }
}

export async function quemPedeNoPortal(contexto: Contexto): Promise<QuemPedeNoPortal> {
  const { orgId, portal } = contexto.ator
  const ficha = portal && (await contexto.banco.ler<Funcionario>(caminhoDaFicha(orgId, portal.funcionarioId)))
  if (!ficha) throw new ErroDaNuvem('permission-denied', 'O seu acesso ao portal está desligado. Fale com o RH.')
  return emNomeDe(ficha, contexto)
}
