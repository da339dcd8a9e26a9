import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { PaginaEmConstrucao } from './PaginaEmConstrucao'
import { useTituloDaAba } from './tituloDaAba'

/** Um lugar de página inteira que ainda não existe. Sem menu em volta, é ele que deixa a pessoa sair. */
export function LugarEmConstrucao({ titulo }: { titulo: string }) {
  const { user, signOut } = useAuth()
  useTituloDaAba(titulo)
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center bg-slate-50 pb-16">
      <PaginaEmConstrucao titulo={titulo} />
      {user && !user.isAnonymous && (
        <Botao variante="secundario" onClick={() => void signOut()}>
          Sair
        </Botao>
      )}
    </main>
  )
}
