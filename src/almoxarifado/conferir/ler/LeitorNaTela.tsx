import { lazy, Suspense } from 'react'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'

const baixarLeitor = () => import('@/data/aparelho/LeitorContinuo')
// Vem com a tela: quem a abriu com sinal pode perdê-lo antes de começar a ler.
baixarLeitor().catch(() => null)
const LeitorContinuo = lazy(async () => ({ default: (await baixarLeitor()).LeitorContinuo }))

/** O leitor de quem dá o próprio sinal de cada leitura: o aparelho treme de um jeito se achou, e de outro se não. */
export const LeitorNaTela = ({ aoLer }: { aoLer: (codigo: string) => void }) => (
  <Suspense fallback={<Esqueleto linhas={4} />}>
    <LeitorContinuo semVibrar aoLer={aoLer} />
  </Suspense>
)
