import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { PapelBase, PerfilDeUsuario } from '@/sessao/tipos'

export type Membro = PerfilDeUsuario & { id: string }

export const niveisDoGrupo: readonly { valor: PapelBase; rotulo: string; ajuda: string }[] = [
  {
    valor: 'Colaborador',
    rotulo: 'Colaborador',
    ajuda: 'Só autoatendimento: bater ponto e ver o próprio espelho',
  },
  { valor: 'Operacional', rotulo: 'Operacional', ajuda: 'Postos, escalas e ponto — sem salários/dossiês' },
  { valor: 'RH', rotulo: 'RH / DP', ajuda: 'Pessoas, ponto e DP — dossiês completos' },
  { valor: 'Financeiro', rotulo: 'Financeiro', ajuda: 'Financeiro + DP (faturas, despesas, folha)' },
  { valor: 'Admin', rotulo: 'Administrador', ajuda: 'Tudo, inclusive usuários e permissões' },
]

type Nivel = PapelBase | null | undefined

/** Um Admin nunca desce de nível por causa de um grupo. */
export const ficariaRebaixado = ({ role }: Pick<Membro, 'role'>, nivel: Nivel): boolean =>
  !!nivel && role === 'Admin' && nivel !== 'Admin'

/** Quem é de um cliente também não passa à equipe por o terem posto num grupo dela. */
export const recebeONivel = (membro: Pick<Membro, 'role'>, nivel: Nivel): nivel is PapelBase =>
  !!nivel && membro.role !== nivel && membro.role !== 'Cliente' && !ficariaRebaixado(membro, nivel)

export const ehOPrincipal = (membro: Membro, grupoId: string): boolean => idsDosGrupos(membro)[0] === grupoId

type Entrada = Pick<PerfilDeUsuario, 'gruposIds' | 'grupoId' | 'role'>

/** Os dois campos dizem sempre a mesma coisa: quem ainda lê o antigo vê o grupo principal. */
const gravarGrupos = (ids: string[]): Pick<Entrada, 'gruposIds' | 'grupoId'> => ({
  gruposIds: ids,
  grupoId: ids[0] ?? null,
})

/** Quem entra num grupo recebe tudo dele de uma vez, também o nível. */
const comONivel = (membro: Pick<Membro, 'role'>, nivel: Nivel): Pick<Entrada, 'role'> =>
  recebeONivel(membro, nivel) ? { role: nivel } : {}

interface Escolha {
  grupoId: string
  role: PapelBase
}

/**
 * O grupo principal escolhido num formulário que abriu com `salva`. O nível que veio do escolhido antes sai com ele: um
 * engano corrigido deixaria a pessoa Admin.
 */
export function escolherGrupo(
  salva: Escolha,
  atual: Escolha,
  grupoId: string,
  nivelDe: (grupoId: string) => Nivel,
): Escolha {
  const veioDoGrupo = atual.grupoId !== salva.grupoId && atual.role === nivelDe(atual.grupoId)
  const { role } = veioDoGrupo ? salva : atual
  return { grupoId, role, ...(grupoId !== salva.grupoId && comONivel({ role }, nivelDe(grupoId))) }
}

const comoPrincipal = (membro: Membro, ids: string[], nivel: Nivel): Entrada => ({
  ...gravarGrupos(ids),
  ...comONivel(membro, nivel),
})

export function entrarNoGrupo(membro: Membro, grupoId: string, nivel: Nivel): Entrada {
  const ids = [...idsDosGrupos(membro), grupoId]
  return ids.length === 1 ? comoPrincipal(membro, ids, nivel) : gravarGrupos(ids)
}

export const sairDoGrupo = (membro: Membro, grupoId: string): Entrada =>
  gravarGrupos(idsDosGrupos(membro).filter(id => id !== grupoId))

/** O nível e as ações passam a vir deste grupo: o nível entra na mesma gravação. */
export const tornarPrincipal = (membro: Membro, grupoId: string, nivel: Nivel): Entrada =>
  comoPrincipal(membro, [grupoId, ...idsDosGrupos(membro).filter(id => id !== grupoId)], nivel)

/** Trocar o principal tira a pessoa do grupo antigo; os extras ficam. "" a deixa sem o principal. */
export const trocarOPrincipal = (membro: Membro, grupoId: string): Entrada =>
  gravarGrupos([...new Set([grupoId, ...idsDosGrupos(membro).slice(1)])].filter(Boolean))

/** Os membros de cada grupo, numa passada só. Aparelhos não entram em grupos. */
export function membrosPorGrupo(usuarios: readonly Membro[]): ReadonlyMap<string, readonly Membro[]> {
  const porGrupo = new Map<string, Membro[]>()
  for (const usuario of usuarios) {
    if (usuario.role === 'Dispositivo') continue
    for (const id of idsDosGrupos(usuario)) {
      const membros = porGrupo.get(id)
      if (membros) membros.push(usuario)
      else porGrupo.set(id, [usuario])
    }
  }
  return porGrupo
}
