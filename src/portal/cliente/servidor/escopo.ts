import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { postosAtivos } from '@/escalas/jornada/situacaoDoPosto'
import type { Posto } from '@/escalas/tipos'
import {
  contratoAteOEncerramento,
  doMaisNovo,
  type EncerramentoDeContrato,
} from '@/faturamento/contratos/contratoSituacao'
import type { Contrato } from '@/faturamento/tipos'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { conferirLimites } from '@/sessao/servidor/limites'

export const umId = z.string().min(1).max(128)
export const umDia = z.string().refine(ehDiaIso, 'Confira os dias do período.')

export const abre =
  (tela: string) =>
  ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
    podeAbrir(role, tela, permissoes, isSuperAdmin)

export function conferirPeriodo(de: Dia, ate: Dia, maximo: number): void {
  recusarSe(ate < de && 'A data final vem antes da inicial.')
  recusarSe(diasEntre(de, ate)! >= maximo && `Escolha até ${maximo} dias.`)
}

/** Quem é cliente só vê o que é seu, peça o que pedir; a equipe escolhe de quem, dentro dos seus limites. */
export async function clienteDoPedido(contexto: Pick<Contexto, 'banco' | 'ator'>, pedido?: string): Promise<string> {
  const { role, perfil } = contexto.ator
  if (role === 'Cliente') {
    if (!perfil?.clienteId) throw recusa('O seu acesso ainda não está ligado a um cliente. Fale com quem o criou.')
    return perfil.clienteId
  }
  if (!pedido) throw recusa('Escolha o cliente.')
  await conferirLimites(contexto, { cliente: pedido })
  return pedido
}

/** Encerrados todos os contratos, por onde anda a equipe que ficou nos postos já não é assunto dele. */
export async function postosComEquipe(contexto: Pick<Contexto, 'banco' | 'ator'>, clienteId: string): Promise<Posto[]> {
  const { banco, ator } = contexto
  const [postos, contratos] = await Promise.all([
    postosDoCliente(contexto, clienteId),
    banco.buscar<Contrato>(`orgs/${ator.orgId}/contratos`, { filtros: [['clienteId', '==', clienteId]] }),
  ])
  if (!contratos.length) return postosAtivos(postos)
  const encerramentos = agruparPor(
    await banco.buscar<EncerramentoDeContrato>(`orgs/${ator.orgId}/contratos_encerramentos`, {
      filtros: [['contratoId', 'in', contratos.map(({ id }) => id)]],
    }),
    ({ contratoId }) => contratoId,
  )
  function acabou(contrato: Contrato): boolean {
    const dele = encerramentos.get(contrato.id) ?? []
    const confirmado = doMaisNovo(dele)[0]?.tipo === 'concluido'
    const fim = contratoAteOEncerramento(contrato, dele).vigenciaFim
    return contrato.status === 'Encerrado' || (confirmado && !!fim && fim < hoje())
  }
  return contratos.every(acabou) ? [] : postosAtivos(postos)
}

/** Os postos do cliente que esta pessoa alcança; com `escolhidos`, só esses. */
export function postosDoCliente(
  { banco, ator }: Pick<Contexto, 'banco' | 'ator'>,
  clienteId: string,
  escolhidos?: readonly string[],
): Promise<Posto[]> {
  return banco.buscar<Posto>(`orgs/${ator.orgId}/postos`, {
    filtros: [
      ['clienteId', '==', clienteId],
      ...leituraDe('postos').linhas(ator),
      ...(escolhidos?.length ? [[CAMPO_ID, 'in', [...escolhidos]] as [string, 'in', string[]]] : []),
    ],
  })
}
