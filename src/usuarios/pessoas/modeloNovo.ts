import { catalogoDeAcoes } from '@/sessao/permissoes/acoes'
import { abridorDeTelas, podeFazer } from '@/sessao/permissoes/decidir'
import { oQueOGrupoAcrescenta, permissoesEfetivas, somarPermissoes } from '@/sessao/permissoes/grupos'
import { telasDoSistema } from '@/sessao/permissoes/registro'
import type { Grupo, PapelBase, Permissoes } from '@/sessao/tipos'

export interface MudancaAoSomar {
  ganha: string[]
  perde: string[]
}

const telas = Object.entries(telasDoSistema)

/** O que muda para a pessoa se o grupo passar a somar ao que é dela, em vez de um valer no lugar do outro. */
export function mudancaAoSomar(
  proprias: Permissoes | undefined,
  grupo: Pick<Grupo, 'permissoes'> | null,
  role: PapelBase,
): MudancaAoSomar {
  const temGrupo = grupo !== null
  const antes = permissoesEfetivas(proprias, grupo?.permissoes)
  const depois = somarPermissoes(proprias, grupo?.permissoes, role, temGrupo)
  const abria = abridorDeTelas(role, antes)
  const abre = abridorDeTelas(role, depois)
  return {
    ganha: oQueOGrupoAcrescenta(proprias, grupo?.permissoes, role, temGrupo),
    // Um grupo que não escolhe ações põe de lado as da pessoa: quem não é da equipe ficaria sem elas.
    perde: [
      ...telas.filter(([key]) => abria(key) && !abre(key)).map(([, { rotulo }]) => `a tela ${rotulo}`),
      ...catalogoDeAcoes
        .filter(({ chave }) => podeFazer(role, chave, antes) && !podeFazer(role, chave, depois))
        .map(({ rotulo }) => `a ação "${rotulo}"`),
    ],
  }
}

export const nadaMuda = ({ ganha, perde }: MudancaAoSomar): boolean => !ganha.length && !perde.length
