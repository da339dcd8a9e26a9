import type { Grupo, PerfilDeUsuario } from '../tipos'
import { type Ator, lerConta, montarAtor, type PartesDoAtor, temPapel } from './ator'
import { limitesDe } from './limites'

/** Quem só cuida de algumas empresas, clientes ou postos. */
export const temLimites = (quem: Ator): boolean => Object.values(limitesDe(quem)).some(ids => ids.length)

/** O que vale para a empresa toda não se muda de uma parte dela. */
export const administraAEmpresaToda = (quem: Ator | null): boolean =>
  quem !== null && temPapel(quem, 'Admin') && !temLimites(quem)

export const ALCANCA_MAIS_QUE_VOCE =
  'Você só cuida de uma parte da empresa, e este acesso alcança mais do que o seu. Marque só o que é da sua parte, ou peça a quem cuida de tudo.'

/** O perfil de outra pessoa como quem age, para saber o que ela pode. */
export const atorDoPerfil = (
  orgId: string,
  perfil: PerfilDeUsuario,
  grupos: readonly Grupo[],
  padroesDasAcoes?: PartesDoAtor['padroesDasAcoes'],
): Ator => {
  const conta = lerConta({ uid: perfil.uid, email: null, anonima: false, marcas: {}, daEquipe: false })
  return montarAtor({ conta, orgId, perfil, grupos, padroesDasAcoes })
}

function alcancaMais(quem: Ator, dele: Ator): boolean {
  // O colaborador só lê o que é seu, e isso segue a ficha dele.
  if (dele.papeis.every(papel => papel === 'Colaborador')) return false
  const meus = limitesDe(quem)
  const seus = limitesDe(dele)
  if (dele.role === 'Cliente' && dele.perfil?.clienteId) seus.clientes = [dele.perfil.clienteId]
  return (Object.keys(meus) as (keyof typeof meus)[]).some(
    limite => meus[limite].length > 0 && !(seus[limite].length && seus[limite].every(id => meus[limite].includes(id))),
  )
}

/** Esta pessoa alcança o que `quem`, que só cuida de uma parte da empresa, não alcança. */
export const cuidaDeMaisDoQue = (quem: Ator, dela: Ator): boolean => temLimites(quem) && alcancaMais(quem, dela)

/** O mesmo, do que um perfil daria a alguém. O bloqueado hoje volta com o que aqui se lhe puser. */
export const daMaisDoQueTem = (quem: Ator, perfil: PerfilDeUsuario, grupos: readonly Grupo[]): boolean =>
  cuidaDeMaisDoQue(quem, atorDoPerfil(quem.orgId, { ...perfil, ativo: true }, grupos))

/** A pessoa, que só via uma parte da empresa, deixa de ter esse limite: entrou num grupo sem ele, ou saiu do que lho dava. */
export function perdeLimites(antes: PerfilDeUsuario, depois: PerfilDeUsuario, grupos: readonly Grupo[]): boolean {
  const limites = (perfil: PerfilDeUsuario) => limitesDe(atorDoPerfil('', { ...perfil, ativo: true }, grupos))
  const ficam = limites(depois)
  return Object.entries(limites(antes)).some(
    ([limite, ids]) => ids.length && !ficam[limite as keyof typeof ficam].length,
  )
}

export const perfilAdministraTudo = (quem: Ator, perfil: PerfilDeUsuario, grupos: readonly Grupo[]): boolean =>
  administraAEmpresaToda(atorDoPerfil(quem.orgId, perfil, grupos))

/**
 * Este perfil administra a empresa toda, e `quem`, só uma parte: o acesso que lhe tirasse já não o poderia devolver, e
 * podia não ficar ninguém que o pudesse. O bloqueado hoje volta com o que aqui lhe deixarem.
 */
export const administraMaisDoQue = (quem: Ator, perfil: PerfilDeUsuario, grupos: readonly Grupo[]): boolean =>
  temLimites(quem) && perfilAdministraTudo(quem, { ...perfil, ativo: true }, grupos)

/** O que dizer na tela antes de o servidor recusar estes perfis, com os grupos que mudam; falso quando ele os aceita. */
export const recusaPorAlcance = (
  quem: Ator | null,
  perfis: readonly PerfilDeUsuario[],
  grupos: readonly Grupo[],
  comoEram = grupos,
) =>
  quem !== null &&
  perfis.some(perfil => daMaisDoQueTem(quem, perfil, grupos) || administraMaisDoQue(quem, perfil, comoEram)) &&
  ALCANCA_MAIS_QUE_VOCE

/** O que dizer a quem administra a empresa toda e, com esta mudança, ficaria só com uma parte dela. */
export const recusaDeSeLimitar = (
  quem: Ator | null,
  antes: PerfilDeUsuario & { id: string },
  depois: PerfilDeUsuario,
  grupos: readonly Grupo[],
  comoEram = grupos,
) =>
  quem?.uid === antes.id &&
  perfilAdministraTudo(quem, antes, comoEram) &&
  !perfilAdministraTudo(quem, depois, grupos) &&
  'Você administra a empresa toda e, com estes limites, já não poderia tirá-los. Deixe sem marcar, que quer dizer tudo, ou peça a outro administrador.'

/** Uma conta nova nasce com os limites de quem a cria; as empresas e os postos, quando há grupo, diz o grupo. */
export function limitesDeQuemCria(
  quem: Ator,
  { role, grupoId }: Pick<PerfilDeUsuario, 'role' | 'grupoId'>,
): Pick<PerfilDeUsuario, 'permissoes'> {
  if (role === 'Colaborador' || !temLimites(quem)) return {}
  const { empresas, clientes, postos } = limitesDe(quem)
  return {
    permissoes: {
      clientesPermitidos: [...clientes],
      ...(!grupoId && { empresasPermitidas: [...empresas], postosPermitidos: [...postos] }),
    },
  }
}
