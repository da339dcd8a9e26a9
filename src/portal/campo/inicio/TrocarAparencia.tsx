/*
 * A dialog for picking the app's colours, which keeps no state of its own. The chosen id comes in
 * by props and choices go out through aoEscolher, so the Pronto button only closes: nothing waits
 * there to be confirmed.
 */
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { AparenciaDoCampo } from '../aparencia/aparencia'
import { EscolhaDoModelo } from '../aparencia/EscolhaDoModelo'

interface Props {
  aparencia: AparenciaDoCampo
  escolhido: string
  aoEscolher: (id: string) => void
  aoFechar: () => void
}

export const TrocarAparencia = ({ aparencia: { modelos, padraoId }, escolhido, aoEscolher, aoFechar }: Props) => (
  <Janela open aoFechar={aoFechar} title="Cores do aplicativo" footer={<Botao onClick={aoFechar}>Pronto</Botao>}>
    <p className="mb-3 text-sm text-slate-600">Vale só neste celular, e muda na hora.</p>
    <EscolhaDoModelo modelos={modelos} padraoId={padraoId} escolhido={escolhido} aoEscolher={aoEscolher} />
  </Janela>
)
