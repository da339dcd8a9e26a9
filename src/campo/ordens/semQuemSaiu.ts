import type { Transacao } from '@nuvem/cliente/transacao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import type { OrdemNova } from './ordemDeServico'

/**
 * A ordem que se repete nasce com a equipe da anterior, sem quem já não trabalha aqui no dia dela: o cliente lê estes nomes. De
 * quem não se pode ler, por ser de fora dos limites, não se sabe que saiu.
 */
export async function semQuemSaiu(t: Transacao, ordem: OrdemNova): Promise<OrdemNova> {
  const ler = async <T extends object>(colecao: string, id: string) =>
    id ? (await t.get(docDoAmbiente(colecao, id))).data<T>() : undefined
  const dia = diaNoFuso(ordem.inicioPrevisto)
  const fichas = await Promise.all(ordem.equipe.map(({ id }) => ler<Funcionario>('funcionarios_quadro', id)))
  const responsavel = await ler<PerfilDeUsuario>('usuarios', ordem.responsavelId)
  return {
    ...ordem,
    equipe: ordem.equipe.filter((_, i) => !fichas[i] || estaAtivaEm(fichas[i], dia)),
    ...(responsavel && !usuarioAtivo(responsavel) && { responsavelId: '', responsavelNome: '' }),
  }
}
