import { Suspense, useState } from 'react'
import { Navigate, useLocation, useParams } from 'react-router'
import { canalDoAparelho } from '@/data/aparelho/canalDoAparelho'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { telaDoSistema } from '@/sessao/permissoes/registro'
import { PaginaEmConstrucao } from '../inicio/PaginaEmConstrucao'
import { caminhoFora, telaFeita, useSalas } from '../inicio/salas'
import { TelaAberta } from '../inicio/TelaAberta'
import { NenhumModuloLiberado } from '../inicio/telasDeBloqueio'
import { chaveDeAgora } from './chavesAntigas'
import { chaveDoConsole, enderecoDoConsole } from './enderecosDoConsole'
import { primeiraTela } from './primeiraTela'
import { TELA_DE_ABERTURA, tituloDaTela } from './telaAtual'
import { usePendenciaNaTela } from './usePendenciaNaTela'

const CarregandoModulo = () => (
  <p role="status" className="animate-esperar p-6 text-sm text-slate-600">
    Carregando módulo...
  </p>
)

function usePrimeiraTela(): string | null {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const salas = useSalas()
  return primeiraTela({
    role,
    permissoes,
    isSuperAdmin,
    estaNoComputador: canalDoAparelho() === 'web-computador',
    existe: key => telaFeita(salas, key),
  })
}

function OutraTela({ recusada }: { recusada: string }) {
  const primeira = usePrimeiraTela()
  if (!primeira || primeira === recusada) return <NenhumModuloLiberado />
  // A tela de abertura ninguém pediu: é para onde a entrada leva todo mundo.
  const state = recusada === TELA_DE_ABERTURA ? undefined : { semAcessoA: recusada }
  return <Navigate to={`/app/${primeira}`} replace state={state} />
}

function SoComPendencia({ chave }: { chave: string }) {
  const { tem, carregando } = usePendenciaNaTela(chave)
  // Quem resolve a última continua na tela: levado a outra, ouviria que não tem acesso ao que acabou de fazer.
  const [abriu, setAbriu] = useState(false)
  if (tem && !abriu) setAbriu(true)
  if (tem || abriu) return <TelaDaChave chave={chave} />
  return carregando ? <CarregandoModulo /> : <OutraTela recusada={chave} />
}

function TelaDaChave({ chave }: { chave: string }) {
  const salas = useSalas()
  const primeira = usePrimeiraTela()
  const fora = caminhoFora(chave)
  if (fora) return <Navigate to={fora} replace />
  if (telaFeita(salas, chave)) {
    return (
      <Suspense fallback={<CarregandoModulo />}>
        <TelaAberta key={chave} qual={salas.telas[chave]!} espera={<CarregandoModulo />} />
      </Suspense>
    )
  }
  // Ninguém começa o dia numa página vazia, havendo outra que já funciona.
  if (chave === TELA_DE_ABERTURA && primeira && telaFeita(salas, primeira))
    return <Navigate to={`/app/${primeira}`} replace />
  return <PaginaEmConstrucao titulo={tituloDaTela(chave)} />
}

const PaginaInexistente = () => (
  <Vazio
    titulo="Esta página não existe"
    dica="O endereço pode estar errado."
    acao={<LinkDeRota to="/app">Início</LinkDeRota>}
  />
)

/** Decide, pela chave do endereço, se a pessoa abre a tela, e a carrega. */
export function RotaDoModulo() {
  const { key = TELA_DE_ABERTURA } = useParams()
  const { search } = useLocation()
  const salas = useSalas()
  const { role, permissoes, isSuperAdmin } = useAuth()
  const mudouPara = chaveDeAgora(key)
  if (mudouPara) return <Navigate to={`/app/${mudouPara}${search}`} replace />
  if (isSuperAdmin && chaveDoConsole(key)) return <Navigate to={enderecoDoConsole(key, search)} replace />
  if (!telaDoSistema(key) && !telaFeita(salas, key)) return <PaginaInexistente />
  if (!role || podeAbrir(role, key, permissoes, isSuperAdmin)) return <TelaDaChave chave={key} />
  return telaDoSistema(key)?.abreComPendencia ? <SoComPendencia key={key} chave={key} /> : <OutraTela recusada={key} />
}
