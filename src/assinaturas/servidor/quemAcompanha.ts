import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { temPapel } from '@/sessao/permissoes/ator'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import { quemAlcanca } from '@/sessao/servidor/quemAlcanca'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { recebeCartas } from '@/shell/entrada/enderecoInterno'
import type { Envelope } from '../tipos'

/** Os e-mails de quem enviou o documento; se já não entra no sistema, os dos administradores, ou ninguém saberia dele. */
export async function quemAcompanha(meios: Meios, ambiente: string, envelope: Envelope): Promise<string[]> {
  const { criadoPorUid } = envelope
  const autor = criadoPorUid && (await meios.banco.ler<PerfilDeUsuario>(`orgs/${ambiente}/usuarios/${criadoPorUid}`))
  if (!autor) return []
  const perfis = usuarioAtivo(autor)
    ? [autor]
    : (await quemAlcanca(meios, ambiente, 'assinaturas', { ...envelope }, quem => temPapel(quem, 'Admin'))).map(
        ({ perfil }) => perfil,
      )
  return perfis.flatMap(perfil => (perfil?.email && recebeCartas(perfil.email) ? perfil.email : []))
}
