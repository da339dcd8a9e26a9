/*
 * Draws what people see when they cannot go further: a waiting screen, and full-page notices for
 * accounts with no access yet. The waiting screen explains itself if the server stays out of
 * reach. The notices share one layout that greets the person and offers a way out through the exit
 * confirmation. The one for accounts awaiting release also keeps the photo upload running behind
 * it.
 */
import { type ReactNode, Suspense, useEffect, useState } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { useConfirmarSaida } from '../casca/useConfirmarSaida'
import { loginDoEndereco } from '../entrada/enderecoInterno'
import { ErrorBoundary } from '../erros/ErrorBoundary'
import { useSalas } from './salas'

/** Cobre a página inteira, para quem não tem para onde ir agora. */
export const TelaCheia = ({ icone, titulo, children }: { icone?: ReactNode; titulo: string; children: ReactNode }) => (
  <main className="fixed inset-0 flex overflow-y-auto bg-slate-50 p-4">
    <section className="cartao m-auto flex w-full max-w-md flex-col items-center gap-4 p-8 text-center">
      {icone && (
        <span aria-hidden="true" className="text-4xl">
          {icone}
        </span>
      )}
      <h1 className="text-lg font-semibold text-slate-900">{titulo}</h1>
      {children}
    </section>
  </main>
)

export const TextoDaTela = ({ children }: { children: ReactNode }) => (
  <p className="text-sm leading-relaxed text-slate-600">{children}</p>
)

const DEMORA_DO_SERVIDOR_MS = 10_000

/** Numa rede que deixa passar as páginas e não o canal, a espera não acaba por si: passado um pouco, diz-se porquê. */
export function ServidorPorLigar({ children }: { children: ReactNode }) {
  const [demora, setDemora] = useState(false)
  // Counts from mounting, and clearing it on unmount cancels the wait: a connection back after 4
  // seconds shows nothing, and the next drop counts ten again.
  useEffect(() => {
    const relogio = setTimeout(() => setDemora(true), DEMORA_DO_SERVIDOR_MS)
    return () => clearTimeout(relogio)
  }, [])
  return demora && children
}

/**
 * The connection hook sits inside the markup but runs on every render, as hooks must; do not move
 * it behind a condition. Its answer mounts and unmounts the delayed explanation, which is what
 * starts and stops the timer.
 */
export const Esperando = ({ texto }: { texto?: string }) => (
  <div role="status" className="flex min-h-dvh flex-col items-center justify-center gap-3 bg-slate-50">
    <span className="size-8 animate-spin rounded-full border-3 border-slate-200 border-t-marca-600 motion-reduce:animate-none" />
    {texto ? <p className="text-sm text-slate-600">{texto}</p> : <span className="sr-only">Carregando</span>}
    {!useTemServidor() && (
      <ServidorPorLigar>
        <p className="max-w-md px-4 text-center text-sm leading-relaxed text-slate-600">
          Não consigo ligar ao servidor, e continuo tentando. Se as outras páginas abrem, esta rede, ou o proxy do
          servidor, não deixa passar WebSockets.
        </p>
      </ServidorPorLigar>
    )}
  </div>
)

function TelaComSaida({ titulo, texto }: { titulo: string; texto: string }) {
  const { profile, user, signOut } = useAuth()
  // O telefone de quem perdeu o acesso pode ainda estar a entregar o que ela fez antes.
  const { pedirSaida, janela } = useConfirmarSaida(() => void signOut())
  // Empty strings fall through as well as missing values. With no name at all the greeting is just
  // "Olá."
  const nome = profile?.nome || loginDoEndereco(user?.email) || user?.email
  // The button just asks to leave; signOut runs from the callback given to the confirmation, whose
  // window has to be rendered here to be seen.
  return (
    <TelaCheia titulo={titulo}>
      <TextoDaTela>
        Olá{nome && `, ${nome}`}. {texto}
      </TextoDaTela>
      <Botao variante="secundario" onClick={pedirSaida}>
        Sair
      </Botao>
      {janela}
    </TelaCheia>
  )
}

/** As fotos que a pessoa tirou enquanto tinha acesso ainda sobem. */
function FotosPorEnviar() {
  // The piece is optional, and without it nothing is drawn. Suspense has no fallback, so loading
  // stays invisible, and the boundary keeps a failure here from taking down the notice beside it.
  const EnvioDeFotos = useSalas().pecas?.envioDeFotos
  return (
    EnvioDeFotos && (
      <ErrorBoundary discreta>
        <Suspense>
          <EnvioDeFotos />
        </Suspense>
      </ErrorBoundary>
    )
  )
}

export const ContaAguardandoLiberacao = () => (
  <>
    <FotosPorEnviar />
    <TelaComSaida
      titulo="Conta aguardando liberação"
      texto="Seu acesso foi criado mas ainda não foi habilitado por um administrador. Procure o RH para liberar seu perfil."
    />
  </>
)

export const NenhumModuloLiberado = () => (
  <TelaComSaida
    titulo="Nenhum módulo liberado"
    texto="Seu perfil ainda não tem nenhuma tela liberada. Peça ao administrador para liberar os módulos (e conferir se o seu papel dá acesso aos dados)."
  />
)
