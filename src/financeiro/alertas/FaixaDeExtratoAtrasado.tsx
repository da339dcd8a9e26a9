/*
 * Shows a strip at the top of the screens while bank statements are late, and mounts the reminder
 * window beside it. Control goes through nested components: the first checks the user's rights,
 * the second reads the alert settings and decides whether the matter concerns this user, and the
 * third reads the late accounts. Each step that shows nothing still renders `LugarDaFaixa`,
 * telling it whether there is a strip or that this is not known yet. The strip does not follow the
 * reminder's schedule or snooze, which belong to the window alone.
 */
import { useState } from 'react'
import { useLocation } from 'react-router'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { estiloDoAviso } from '@/data/ui/avisos/Aviso'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import type { Ator } from '@/sessao/permissoes/ator'
import { podeVerValores } from '@/sessao/permissoes/direitos'
import { LugarDaFaixa } from '@/shell/casca/LugarDaFaixa'
import type { FrescorDoExtrato } from '../conciliacao/extratos/frescorDoExtrato'
import { AvisoDeConciliacao } from './AvisoDeConciliacao'
import { type AlertaDeConciliacao, recebeOAlerta } from './alertaDeConciliacao'
import { ENDERECO_DA_CONCILIACAO, ehGrave, ultimaConferencia } from './ContasAtrasadas'
import { useAlertasFinanceiros } from './useAlertasFinanceiros'
import { useExtratosAtrasados } from './useExtratosAtrasados'

/**
 * Only the first account sets the colour, the heading and the text, so the order of the list
 * matters; the others are just counted. With three accounts the sentence ends in " E mais 2
 * contas.".
 */
function Faixa({ lista }: { lista: readonly FrescorDoExtrato[] }) {
  // Closed, the text is cut to a few lines; pressing it shows the whole of it.
  const [aberta, setAberta] = useState(false)
  const [primeira, ...outras] = lista
  if (!primeira) return null
  const grave = ehGrave(primeira)
  // Used only if the bank has been imported at some time; `nuncaImportado` brings its own heading,
  // whatever the level.
  const atraso = grave ? 'Extrato atrasado' : 'Extrato de ontem'
  return (
    <aside
      aria-label="Extratos por conferir"
      className={juntarClasses(
        'flex min-h-[inherit] items-center gap-3 border-b px-4 text-xs leading-4 sm:px-6',
        estiloDoAviso.cor[grave ? 'impede' : 'atencao'],
      )}
    >
      <button
        type="button"
        aria-expanded={aberta}
        onClick={() => setAberta(!aberta)}
        className={juntarClasses('min-h-[inherit] min-w-0 flex-1 text-left', aberta && 'py-1.5')}
      >
        {/* No celular, a altura do botão ao lado dá para três linhas, e nelas cabe a data. */}
        <span className={aberta ? undefined : 'line-clamp-3 sm:line-clamp-1'}>
          <b className="mr-1">{primeira.nuncaImportado ? 'Banco nunca conferido' : atraso}</b> {primeira.texto}
          {outras.length > 0 && ` E mais ${pluralizar(outras.length, 'conta', 'contas')}.`}
          {ultimaConferencia(primeira)}
        </span>
      </button>
      <LinkDeRota
        to={ENDERECO_DA_CONCILIACAO}
        className="shrink-0 rounded-md border border-current px-2 py-0.5 font-medium hover:bg-white max-sm:py-2.5"
      >
        Importar agora
      </LinkDeRota>
    </aside>
  )
}

/**
 * Mounted only for someone the matter concerns, so the late accounts aren't read for anybody else.
 */
function FaixaEAviso({ ator, alerta }: { ator: Ator; alerta: AlertaDeConciliacao }) {
  const lista = useExtratosAtrasados()
  // A própria conciliação já diz, em cada conta, até onde vai o extrato.
  const naConciliacao = useLocation().pathname.startsWith(ENDERECO_DA_CONCILIACAO)
  // `ha` has three values: undefined while there is no list yet, false for an empty list, true
  // when there is something to show. The window gets mounted on the reconciliation screen as well,
  // but hides itself there.
  return (
    <>
      {!naConciliacao && (
        <LugarDaFaixa ha={lista ? lista.length > 0 : undefined}>{lista && <Faixa lista={lista} />}</LugarDaFaixa>
      )}
      {lista && lista.length > 0 && <AvisoDeConciliacao lista={lista} alerta={alerta} ator={ator} />}
    </>
  )
}

/**
 * While the settings load, `LugarDaFaixa` gets no `ha`, because the answer isn't known yet and
 * false would already say there is no strip.
 */
function SeForComEle({ ator }: { ator: Ator }) {
  const { conciliacao, carregando } = useAlertasFinanceiros()
  if (carregando) return <LugarDaFaixa />
  // Administrators see the strip even when they are not recipients. The window still applies
  // `recebeOAlerta` by itself, so such an administrator gets the strip without the reminder.
  const ehComEle = ator.role === 'Admin' || ator.isSuperAdmin || recebeOAlerta(ator, conciliacao)
  return ehComEle ? <FaixaEAviso ator={ator} alerta={conciliacao} /> : <LugarDaFaixa ha={false} />
}

/** Em três degraus, para que ninguém leia o que não vai ver. */
export function FaixaDeExtratoAtrasado() {
  // The key by uid remounts everything below when the user changes, so an opened strip or a snooze
  // held in state doesn't pass to the next person.
  const { ator } = useAuth()
  // Asks for a loaded profile, an account that isn't view-only and the right to see amounts.
  // Failing any of these, nothing below is mounted and its hooks never run.
  const podeVer = ator?.perfil && !ator.soOlha && podeVerValores(ator.role, ator.permissoes, ator.isSuperAdmin)
  return podeVer ? <SeForComEle key={ator.uid} ator={ator} /> : <LugarDaFaixa ha={false} />
}
