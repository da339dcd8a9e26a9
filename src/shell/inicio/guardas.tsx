import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { type ReactNode, Suspense, useEffect } from 'react'
import { Navigate, useLocation } from 'react-router'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import {
  avisarNoPareamento,
  haAvisoDoPareamento,
  rotaDeEntradaDoAparelho,
  vinculoDoAparelho,
} from '../aparelho/vinculo'
import { TelaDeLogin } from '../entrada/TelaDeLogin'
import { useConferenciaDaSessao } from '../sessao/useConferenciaDaSessao'
import {
  destinoDoContador,
  ehBuildDeCampo,
  inicioDaEquipe,
  TELA_DO_ESCRITORIO,
  telaInicial,
  telaNegadaAoContador,
  voltaSegura,
} from './destinos'
import { LugarEmConstrucao } from './LugarEmConstrucao'
import { CorDoSistema, Escritorio } from './molduras'
import { useSalas } from './salas'
import { ambienteDoSuporte } from './suporte'
import { ContaAguardandoLiberacao, Esperando } from './telasDeBloqueio'
import { useTelasNoAparelho } from './useTelasNoAparelho'

const BLOQUEADO_PELA_CENTRAL =
  'A central bloqueou ou desvinculou este aparelho. Informe o código do novo local para voltar a operar.'

function Portal({ orgId }: { orgId: string }) {
  const { portal: AppDoPortal } = useSalas().lugares
  if (!AppDoPortal) return <LugarEmConstrucao titulo="Portal do colaborador" />
  return (
    <Suspense fallback={<Esperando />}>
      <AppDoPortal orgId={orgId} />
    </Suspense>
  )
}

function VoltarAEntrada() {
  const { pathname, search } = useLocation()
  const rota = rotaDeEntradaDoAparelho({
    rota: pathname,
    ehAparelho: ehAplicativoNativo(),
    temBinding: vinculoDoAparelho() !== null,
  })
  useEffect(() => {
    // Quem tirou a pessoa daqui pode já ter dito por quê.
    if (rota === '/parear' && !haAvisoDoPareamento()) avisarNoPareamento(BLOQUEADO_PELA_CENTRAL)
  }, [rota])
  const voltarPara = rota === '/login' ? voltaSegura(pathname + search) : null
  return <Navigate to={rota} replace state={voltarPara && { voltarPara }} />
}

/** Envolve toda rota que pede alguém dentro do sistema. A primeira regra que vale decide. */
export function RotaProtegida({ children }: { children: ReactNode }) {
  const { carregando, user, portal, contador, profile, isSuperAdmin } = useAuth()
  const { pathname } = useLocation()
  if (carregando) return <Esperando texto="Inicializando..." />
  if (user && portal) return <Portal orgId={portal.orgId} />
  // Um aparelho sem perfil, ou que outro substituiu, não é mais ninguém: volta a se parear.
  if (!user || (user.isAnonymous && !usuarioAtivo(profile))) return <VoltarAEntrada />
  if (contador) {
    if (pathname.startsWith('/contador')) return children
    return <Navigate to="/contador" replace state={{ negado: telaNegadaAoContador(pathname) }} />
  }
  // A equipe da plataforma não tem perfil no ambiente que atende.
  if (profile ? !usuarioAtivo(profile) : !isSuperAdmin) return <ContaAguardandoLiberacao />
  if (profile?.role === 'Dispositivo') {
    const deEventos = profile.dispositivoTipo === 'eventos'
    const lugares = deEventos ? ['/evento-relogio'] : ['/relogio', '/meu-espelho']
    if (!lugares.some(lugar => pathname.startsWith(lugar))) return <Navigate to={lugares[0]!} replace />
  }
  return children
}

/** Uma tela que ocupa a página inteira não se encerra por ter estado fechada, mas diz às outras que o navegador está aberto. */
export function ForaDoEscritorio({ children }: { children: ReactNode }) {
  useConferenciaDaSessao(false)
  return children
}

interface PropsDaTelaInteira {
  chave: string
  children: ReactNode
}

/** Pede a mesma permissão que as outras do menu; o escritório diz a quem não a tem. */
export function TelaInteira({ chave, children }: PropsDaTelaInteira) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  if (!podeAbrir(role, chave, permissoes, isSuperAdmin)) return <Navigate to={`/app/${chave}`} replace />
  return <ForaDoEscritorio>{children}</ForaDoEscritorio>
}

/** Enquanto a pessoa escreve a senha, chega o que ela abre a seguir. */
function Entrada() {
  useTelasNoAparelho('entrada', [Escritorio, CorDoSistema], 0)
  return <TelaDeLogin />
}

export function RotaDoLogin() {
  const { carregando, user, portal, contador, isSuperAdmin } = useAuth()
  const { state, search } = useLocation()
  const voltarPara: unknown = state?.voltarPara
  if (carregando) return <Esperando />
  if (user && portal) return <Portal orgId={portal.orgId} />
  if (contador) return <Navigate to={destinoDoContador(voltarPara)} replace />
  if (!user || user.isAnonymous) return <Entrada />
  // O convite de quem trabalha na rua traz o link do aplicativo dele.
  const inicio =
    ehBuildDeCampo() || new URLSearchParams(search).get('app') === 'campo'
      ? '/app/campo'
      : (inicioDaEquipe(isSuperAdmin, ambienteDoSuporte() !== null) ?? TELA_DO_ESCRITORIO)
  return <Navigate to={voltaSegura(voltarPara) ?? inicio} replace />
}

export function RedirecionarInicio() {
  const { carregando, user, profile, isSuperAdmin } = useAuth()
  if (carregando) return <Esperando texto="Inicializando..." />
  const inicio = telaInicial({ profile, isSuperAdmin, atendendo: ambienteDoSuporte() !== null })
  // Quem ainda vai entrar não pediu o escritório: depois de entrar, cada um vai para o seu lugar.
  return <Navigate to={user || inicio !== TELA_DO_ESCRITORIO ? inicio : '/login'} replace />
}
