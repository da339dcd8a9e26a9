import { useLocation } from 'react-router'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { estiloDoAviso } from '@/data/ui/avisos/Aviso'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import type { Ator } from '@/sessao/permissoes/ator'
import { podeVerValores } from '@/sessao/permissoes/direitos'
import { AvisoDeConciliacao } from './AvisoDeConciliacao'
import { type AlertaDeConciliacao, recebeOAlerta } from './alertaDeConciliacao'
import { ENDERECO_DA_CONCILIACAO, ehGrave, ultimaConferencia } from './ContasAtrasadas'
import { useAlertasFinanceiros } from './useAlertasFinanceiros'
import { useExtratosAtrasados } from './useExtratosAtrasados'

function Faixa({ ator, alerta }: { ator: Ator; alerta: AlertaDeConciliacao }) {
  const { pathname } = useLocation()
  const lista = useExtratosAtrasados() ?? []
  const [primeira, ...outras] = lista
  if (!primeira) return null
  const grave = ehGrave(primeira)
  const atraso = grave ? 'Extrato atrasado' : 'Extrato de ontem'
  return (
    <>
      <aside
        aria-label="Extratos por conferir"
        className={juntarClasses(
          'flex items-center gap-3 border-b px-4 py-1 text-xs leading-4 sm:px-6 print:hidden',
          estiloDoAviso.cor[grave ? 'impede' : 'atencao'],
        )}
      >
        <p className="my-0.5 line-clamp-2 min-w-0 flex-1">
          <b className="mr-1">{primeira.nuncaImportado ? 'Banco nunca conferido' : atraso}</b> {primeira.texto}
          {outras.length > 0 && ` E mais ${pluralizar(outras.length, 'conta', 'contas')}.`}
          {ultimaConferencia(primeira)}
        </p>
        {!pathname.startsWith(ENDERECO_DA_CONCILIACAO) && (
          <LinkDeRota
            to={ENDERECO_DA_CONCILIACAO}
            className="shrink-0 rounded-md border border-current px-2 py-1 font-medium hover:bg-white max-sm:py-3"
          >
            Importar agora
          </LinkDeRota>
        )}
      </aside>
      <AvisoDeConciliacao {...{ lista, alerta, ator }} />
    </>
  )
}

function SeForComEle({ ator }: { ator: Ator }) {
  const { conciliacao, carregando } = useAlertasFinanceiros()
  const ehComEle = ator.role === 'Admin' || ator.isSuperAdmin || recebeOAlerta(ator, conciliacao)
  return !carregando && ehComEle && <Faixa ator={ator} alerta={conciliacao} />
}

/** Em três degraus, para que ninguém leia o que não vai ver. */
export default function FaixaDeExtratoAtrasado() {
  const { ator } = useAuth()
  if (!ator?.perfil || ator.soOlha || !podeVerValores(ator.role, ator.permissoes, ator.isSuperAdmin)) return null
  return <SeForComEle key={ator.uid} ator={ator} />
}
