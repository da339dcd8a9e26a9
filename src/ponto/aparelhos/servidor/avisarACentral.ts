import type { DesfechoDoEnvio } from '@nuvem/servidor/correio/correio'
import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { ehEnderecoInterno } from '@/shell/entrada/enderecoInterno'

/** Um e-mail a quem cuida dos tablets; de cada `chave` sai um só. */
export async function avisarACentral(
  { banco, correio }: Casa,
  ambiente: string,
  chave: string,
  carta: { assunto: string; texto: string },
): Promise<DesfechoDoEnvio> {
  const perfis = await banco.buscar<PerfilDeUsuario>(`orgs/${ambiente}/usuarios`, {
    filtros: [['role', 'in', ['Admin', 'Operacional']]],
  })
  const para = perfis.flatMap(({ ativo, email }) => (ativo && email && !ehEnderecoInterno(email) ? [email] : []))
  if (!para.length) return { ok: false, motivo: 'nenhum Administrador ou Operacional tem e-mail' }
  return correio.enviarUmaVez(ambiente, chave, { para, ...carta })
}
