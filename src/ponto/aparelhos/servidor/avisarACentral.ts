import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso, type PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import type { DesfechoDoEnvio } from '@/comunicacao/avisar/tipos'
import type { PerfilDeUsuario } from '@/sessao/tipos'

/** Um e-mail a quem cuida dos tablets; de cada `chave` sai um só. */
export async function avisarACentral(
  casa: Casa,
  pedido: Pick<PedidoDeAviso, 'ambiente' | 'aviso' | 'chave' | 'carta'>,
): Promise<DesfechoDoEnvio> {
  const perfis = await casa.banco.buscar<PerfilDeUsuario>(`orgs/${pedido.ambiente}/usuarios`, {
    filtros: [['role', 'in', ['Admin', 'Operacional']]],
  })
  const legado = perfis.flatMap(({ ativo, email }) => (ativo && email ? [email] : []))
  const desfecho = await enviarAviso(casa, { ...pedido, legado })
  return !desfecho.ok && desfecho.motivo === 'sem-email'
    ? { ok: false, motivo: 'nenhum Administrador ou Operacional tem e-mail' }
    : desfecho
}
