/*
 * Turns a session into the list of screens that person or device may come to open. The first
 * matching kind decides: nobody, portal, accountant, paired device, and then the office, where
 * permissions filter the keys. The list can hold undefined where a room supplies no screen or a
 * role earns none, so whoever reads it must skip those entries.
 */
import type { ContextoDaPagina } from '@/sessao/contexto'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { telaDoSistema } from '@/sessao/permissoes/registro'
import { CascaDoQuiosque, CorDoSistema, Escritorio } from './molduras'
import { chavesDasTelas, type Salas, type Tela, telaDaChave } from './salas'

type Quem = Pick<ContextoDaPagina, 'user' | 'portal' | 'contador' | 'profile' | 'role' | 'permissoes' | 'isSuperAdmin'>

/** Tudo o que esta pessoa, ou este aparelho pareado, pode vir a abrir. */
export function telasDaPessoa(quem: Quem, salas: Salas): (Tela<never> | undefined)[] {
  const { lugares, pecas, publicas } = salas
  const { user, portal, contador, profile, role, permissoes, isSuperAdmin } = quem
  if (!user) return []
  if (portal) return [lugares.portal, publicas?.['/portal/*']]
  if (contador) return [lugares.contador]
  if (role === 'Dispositivo') {
    const doPonto = [lugares.relogio, lugares.meuEspelho]
    // A device without a profile, or of any type other than "eventos", counts as a time clock.
    const doAparelho = profile?.dispositivoTipo === 'eventos' ? [lugares.relogioDeEventos] : doPonto
    return [CascaDoQuiosque, CorDoSistema, lugares.parear, ...doAparelho]
  }
  const abre = abridorDeTelas(role, permissoes, isSuperAdmin)
  // A screen that opens on a pending item is kept even when the role does not open it now, since
  // the item may turn up later, when there is no network to fetch it.
  const chaves = chavesDasTelas(salas).filter(key => abre(key) || telaDoSistema(key)?.abreComPendencia)
  return [
    Escritorio,
    CorDoSistema,
    // O aplicativo instalado abre-se no relógio de ponto, que leva cada pessoa ao lugar dela.
    CascaDoQuiosque,
    lugares.relogio,
    ...Object.values(pecas ?? {}),
    ...chaves.map(key => telaDaChave(salas, key)),
    role === 'Admin' || isSuperAdmin ? lugares.relogioDeEventos : undefined,
    isSuperAdmin ? lugares.console : undefined,
  ]
}
