import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { atorDoPerfil } from '../permissoes/alcance'
import { type Ator, DOCUMENTO_DOS_PADROES, leituraDe } from '../permissoes/ator'
import type { ColecaoConhecida } from '../permissoes/dados'
import type { Grupo, PerfilDeUsuario } from '../tipos'

/** As pessoas ativas de um ambiente, com o que cada uma pode; os aparelhos não são gente. */
export async function atoresDoAmbiente({ banco }: Pick<Meios, 'banco'>, ambiente: string): Promise<Ator[]> {
  const raiz = `orgs/${ambiente}`
  const [perfis, grupos, padroesDasAcoes] = await Promise.all([
    banco.buscar<PerfilDeUsuario>(`${raiz}/usuarios`, { filtros: [['ativo', '==', true]] }),
    banco.buscar<Grupo>(`${raiz}/grupos`),
    banco.ler<DadosCrus>(`${raiz}/${DOCUMENTO_DOS_PADROES}`),
  ])
  return perfis
    .filter(({ role }) => role !== 'Dispositivo')
    .map(perfil => atorDoPerfil(ambiente, { ...perfil, uid: perfil.id }, grupos, padroesDasAcoes))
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
