import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { ehEnderecoInterno } from '@/shell/entrada/enderecoInterno'

/** Um e-mail a quem cuida dos tablets. Não falha: diz se saiu e, se não, por quê. */
export async function avisarACentral(
  { banco, correio, registro }: Casa,
  ambiente: string,
  carta: { assunto: string; texto: string },
): Promise<{ ok: boolean; motivo?: string }> {
  if (!correio.configurado) return { ok: false, motivo: 'não configurado' }
  const perfis = await banco.buscar<PerfilDeUsuario>(`orgs/${ambiente}/usuarios`, {
    filtros: [['role', 'in', ['Admin', 'Operacional']]],
  })
  const para = perfis.flatMap(({ ativo, email }) => (ativo && email && !ehEnderecoInterno(email) ? [email] : []))
  if (!para.length) return { ok: false, motivo: 'nenhum Administrador ou Operacional tem e-mail' }
  try {
    await correio.enviar({ para, ...carta })
    return { ok: true }
  } catch (erro) {
    registro.error({ ambiente, erro: String(erro) }, '[aparelhos] o aviso à central não saiu')
    return { ok: false, motivo: 'o servidor de e-mail não aceitou a mensagem' }
  }
}
