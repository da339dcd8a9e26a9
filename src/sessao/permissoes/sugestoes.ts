/*
 * Finds the chosen screens that would open without data for a role, and works out which extra
 * roles would fill them or may be offered. The suggestions start from the empty screens, gather
 * the roles that receive their data, and rank them with the breadth counted in the registry. The
 * offer list is separate: it filters the known extra roles by base role, roles already held and
 * the support view.
 */
import { semDadosParaOPapel } from './decidir'
import { extraValeParaOPapel, listaDePapeisExtras, type Papel, type PapelExtra } from './papeis'
import { amplitudeDoPapel, papeisQueRecebemOsDados, secoesDoMenu, telaDoSistema } from './registro'
import { vistaCompletaDoSuporte } from './suporte'

export interface TelaSemDados {
  key: string
  rotulo: string
  papeis: readonly Papel[]
}

/** Das telas marcadas, as que apareceriam no menu e abririam vazias. */
export const telasSemDados = (
  role: string | null | undefined,
  keys: readonly string[],
  extras: readonly string[] = [],
): TelaSemDados[] =>
  keys
    .filter(key => semDadosParaOPapel(role, key, extras))
    .map(key => ({ key, rotulo: telaDoSistema(key)?.rotulo ?? key, papeis: papeisQueRecebemOsDados(key) ?? [] }))

/** Os papéis extras que dariam os dados que faltam, do que mais resolve e menos abre para o que mais abre. */
export function sugerirPapeisExtras(
  role: string | null | undefined,
  keys: readonly string[],
  extras: readonly string[] = [],
): Papel[] {
  const vazias = telasSemDados(role, keys, extras)
  const cobertura = new Map<Papel, Set<string>>()
  for (const { key, papeis } of vazias)
    for (const papel of papeis) {
      // Admin and the person's own role are never suggested, nor is an extra that doesn't apply to
      // that role.
      if (papel === 'Admin' || papel === role || !extraValeParaOPapel(papel, role)) continue
      const cobre = cobertura.get(papel) ?? new Set()
      cobertura.set(papel, cobre.add(key))
    }
  const candidatos = [...cobertura]
  // Drops a role when a strictly narrower one covers at least the same screens: X covering a and b
  // with breadth 9 loses to Y covering a, b and c with breadth 5. With equal breadth both stay, so
  // they can't eliminate each other.
  const haMaisEstreito = ([papel, cobre]: [Papel, Set<string>]) =>
    candidatos.some(
      ([outro, dele]) =>
        outro !== papel && amplitudeDoPapel(outro) < amplitudeDoPapel(papel) && [...cobre].every(k => dele.has(k)),
    )
  // With three empty screens, a role covering all three leaves 0 and comes before one covering
  // two, which leaves 1; breadth only breaks ties.
  return candidatos
    .filter(c => !haMaisEstreito(c))
    .map(([papel, cobre]) => ({ papel, restam: vazias.length - cobre.size }))
    .sort((a, b) => a.restam - b.restam || amplitudeDoPapel(a.papel) - amplitudeDoPapel(b.papel))
    .map(({ papel }) => papel)
}

// Um papel extra que só abre telas da plataforma não se oferece a quem a empresa administra.
const soDaPlataforma = (papel: Papel): boolean => {
  const itens = secoesDoMenu.flatMap(s => s.items).filter(i => i.extras?.includes(papel))
  // The length test matters because every() is true on an empty list, which would class an extra
  // that opens no menu item as platform-only.
  return itens.length > 0 && itens.every(i => i.superAdminOnly)
}
const extrasDaPlataforma: ReadonlySet<Papel> = new Set(listaDePapeisExtras.map(p => p.key).filter(soDaPlataforma))

export const papeisExtrasOferecidos = (
  papelBase: string | null | undefined,
  atuais: readonly string[] = [],
  isSuperAdmin = false,
): PapelExtra[] =>
  listaDePapeisExtras.filter(({ key }) => {
    if (key === papelBase) return false
    // Comes before the checks below so that an extra already held stays listed even when it would
    // no longer be offered.
    if (atuais.includes(key)) return true
    return extraValeParaOPapel(key, papelBase) && (!extrasDaPlataforma.has(key) || vistaCompletaDoSuporte(isSuperAdmin))
  })
