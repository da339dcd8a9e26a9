import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { atorDoPerfil } from '../permissoes/alcance'
import { type Ator, DOCUMENTO_DOS_PADROES, leituraDe } from '../permissoes/ator'
import type { ColecaoConhecida } from '../permissoes/dados'
import type { Grupo, PerfilDeUsuario } from '../tipos'

async function atoresDosPerfis({ banco }: Pick<Meios, 'banco'>, ambiente: string, ativo: boolean): Promise<Ator[]> {
  const raiz = `orgs/${ambiente}`
  const [perfis, grupos, padroesDasAcoes] = await Promise.all([
    banco.buscar<PerfilDeUsuario>(`${raiz}/usuarios`, { filtros: [['ativo', '==', ativo]] }),
    banco.buscar<Grupo>(`${raiz}/grupos`),
    banco.ler<DadosCrus>(`${raiz}/${DOCUMENTO_DOS_PADROES}`),
  ])
  return perfis
    .filter(({ role }) => role !== 'Dispositivo')
    .map(perfil => atorDoPerfil(ambiente, { ...perfil, ativo: true, uid: perfil.id }, grupos, padroesDasAcoes))
}

/** As pessoas ativas de um ambiente, com o que cada uma pode; os aparelhos não são gente. */
export const atoresDoAmbiente = (meios: Pick<Meios, 'banco'>, ambiente: string): Promise<Ator[]> =>
  atoresDosPerfis(meios, ambiente, true)

/** As bloqueadas, com o que podiam: só serve para saber do que cuidavam. */
export const atoresBloqueados = (meios: Pick<Meios, 'banco'>, ambiente: string): Promise<Ator[]> =>
  atoresDosPerfis(meios, ambiente, false)

/**
 * Dos escolhidos para ouvir uma coisa, os que ainda a podem ouvir; se já não resta nenhum, os que ficam no lugar deles. Onde nunca
 * se escolheu ninguém, ninguém a ouve. Pergunta-se a cada aviso: uma lista que se esvaziasse quando alguém sai diria "sem aviso".
 */
export function quemAindaOuve<T>(
  escolhidos: readonly T[],
  ouve: (escolhido: T) => boolean,
  noLugarDeles: readonly T[],
): readonly T[] {
  const ficaram = escolhidos.filter(ouve)
  return ficaram.length || !escolhidos.length ? ficaram : noLugarDeles
}

/**
 * A quem se conta o que houve com um registro: as pessoas ativas que passam em `pode` e cujas empresas, clientes e
 * postos o incluem. `registro` vem do banco, com o que o servidor lhe juntou: sem isso, pareceria não ser de ninguém.
 */
export async function quemAlcanca(
  meios: Pick<Meios, 'banco'>,
  ambiente: string,
  colecao: ColecaoConhecida,
  { id, ...dados }: { id: string },
  pode: (quem: Ator) => boolean,
): Promise<Ator[]> {
  const pessoas = await atoresDoAmbiente(meios, ambiente)
  return pessoas.filter(quem => pode(quem) && passaNosFiltros(leituraDe(colecao).linhas(quem), { id, dados }))
}
