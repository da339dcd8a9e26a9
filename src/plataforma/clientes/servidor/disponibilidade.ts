import type { Banco } from '@nuvem/servidor/banco'
import type { Conta, Contas } from '@nuvem/servidor/contas/contas'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { USO_DA_PLATAFORMA, USO_SEM_AMBIENTE } from '@/data/medicao/lote'
import { AMBIENTE_DO_CONTADOR } from '@/sessao/ajustes'
import type { Ambiente } from '@/sessao/tipos'
import type { DisponibilidadeDoNovoCliente } from '../formularioDoNovoCliente'

/** Coleção da raiz que nenhuma regra abre: de que criação nasceu cada ambiente, e a conta que nasceu nela. */
export const caminhoDaCriacao = (orgId: string) => `clientes_criados/${orgId}`

export interface CriacaoDoCliente {
  criacaoId: string
  uid: string
  /** Falso: a pessoa já tinha conta, e a senha é a dela. */
  contaNova: boolean
  criadoPor: string
}

interface Meios {
  banco: Banco
  contas: Contas
  ajustes: { ambientePadrao: string }
}

interface Escolhidos {
  orgId: string
  criacaoId: string
  email: string
}

async function codigoEscolhido({ banco, ajustes }: Meios, { orgId, criacaoId }: Escolhidos) {
  if (await banco.ler(`orgs/${orgId}`)) {
    const criacao = await banco.ler<CriacaoDoCliente>(caminhoDaCriacao(orgId))
    return criacao?.criacaoId === criacaoId ? 'livre' : 'usado'
  }
  const reservados = [
    AMBIENTE_DO_CONTADOR,
    AMBIENTE_DE_DEMONSTRACAO,
    USO_DA_PLATAFORMA,
    USO_SEM_AMBIENTE,
    ajustes.ambientePadrao,
  ]
  return reservados.includes(orgId) ? 'reservado' : 'livre'
}

/** Uma conta é de um ambiente só; a do contador e a de quem atende um cliente têm outro lugar. */
export const entraEmOutroLugar = ({ marcas }: Conta, orgId: string): boolean =>
  (marcas.orgId !== undefined && marcas.orgId !== orgId) ||
  marcas.tipo !== undefined ||
  typeof marcas.equipe === 'string'

/** A conta deste e-mail, se ele não é só o que outra empresa digitou: esse passa a quem a plataforma o dá. */
export async function contaQueOUsa(
  { contas }: Pick<Meios, 'contas'>,
  { orgId, email }: Pick<Escolhidos, 'orgId' | 'email'>,
): Promise<Conta | null> {
  const conta = await contas.lerPorEmail(email)
  return conta && !(await contas.cedeOEmail(conta, orgId)) ? conta : null
}

/** Se o código e o e-mail de um cliente novo ainda servem. O que esta mesma criação já tomou continua livre para ela. */
export async function disponibilidadeDoNovoCliente(
  meios: Meios,
  escolhidos: Escolhidos,
): Promise<DisponibilidadeDoNovoCliente> {
  const id = await codigoEscolhido(meios, escolhidos)
  const conta = escolhidos.email ? await contaQueOUsa(meios, escolhidos) : null
  if (!conta || !entraEmOutroLugar(conta, escolhidos.orgId)) return { id, email: 'livre' }
  const outro =
    typeof conta.marcas.orgId === 'string' ? await meios.banco.ler<Ambiente>(`orgs/${conta.marcas.orgId}`) : null
  return { id, email: 'outro-ambiente', ...(outro && { emailEm: outro.nome || outro.id }) }
}
