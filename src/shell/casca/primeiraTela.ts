import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { APP_DE_CAMPO } from './appDeCampo'
import { itensDaPessoa, type QuemVeOMenu } from './menuDaPessoa'
import { ordenarMenu } from './ordenarMenu'

interface Chegada extends QuemVeOMenu {
  estaNoComputador: boolean
  /** Se a tela já foi feita. */
  existe: (key: string) => boolean
}

/** A primeira tela que a pessoa pode abrir, na ordem do menu dela; nula para quem não pode abrir nenhuma. */
export function primeiraTela({ estaNoComputador, existe, ...quem }: Chegada): string | null {
  const abre = abridorDeTelas(quem.role, quem.permissoes, quem.isSuperAdmin)
  const itens = itensDaPessoa(quem)
  // A ajuda e as pendências, que são de todos, não passam na frente do trabalho da pessoa.
  const noMenu = [...itens.filter(i => !i.todaEquipe), ...itens.filter(i => i.todaEquipe)].map(i => i.key)
  const campoPrimeiro = !estaNoComputador && noMenu.includes(APP_DE_CAMPO)
  const semCampo = estaNoComputador && quem.permissoes?.campoNoComputador !== true
  const abertas = [...new Set([...(campoPrimeiro ? [APP_DE_CAMPO] : []), ...noMenu, ...ordenarMenu().map(i => i.key)])]
    .filter(abre)
    .filter(key => !(semCampo && key === APP_DE_CAMPO))
  return abertas.find(existe) ?? abertas[0] ?? null
}
