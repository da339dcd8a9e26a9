import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { enviarAviso, type PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import type { DesfechoDoEnvio } from '@/comunicacao/avisar/tipos'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { quemAlcanca } from '@/sessao/servidor/quemAlcanca'

/** Um e-mail a quem cuida dos tablets, e alcança o posto, quando é de um só; de cada `chave` sai um só. */
export async function avisarACentral(
  meios: Meios,
  pedido: Pick<PedidoDeAviso, 'ambiente' | 'aviso' | 'chave' | 'causadaPor' | 'carta'>,
  posto: { id: string } | null = null,
): Promise<DesfechoDoEnvio> {
  const cuida = ({ role }: Ator) => role === 'Admin' || role === 'Operacional'
  // Os tablets não têm limites: sem um posto, é a central inteira.
  const pessoas = await quemAlcanca(
    meios,
    pedido.ambiente,
    posto ? 'postos' : 'dispositivos',
    posto ?? { id: '' },
    cuida,
  )
  const legado = pessoas.flatMap(({ perfil }) => perfil?.email ?? [])
  const desfecho = await enviarAviso(meios, {
    ...pedido,
    legado,
    podeVer: quem => !posto || estaAoAlcance('postos', quem, { id: posto.id, dados: { ...posto } }),
  })
  return !desfecho.ok && desfecho.motivo === 'sem-email'
    ? { ok: false, motivo: 'nenhum Administrador ou Operacional tem e-mail' }
    : desfecho
}
