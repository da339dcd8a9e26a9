/*
 * Tells the person that a new version is available, offering a link to download the installer and
 * a button that dismisses the notice through dispensarAtualizacao. The caller supplies the
 * explanation, and the screen keeps no state.
 */
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { dispensarAtualizacao } from '../aparelho/aparelho'
import { linkDoApk } from '../linkDoApk'
import { TelaCheia, TextoDaTela } from './telasDeBloqueio'

export const TelaDeAtualizacao = ({ texto }: { texto: string }) => (
  <TelaCheia icone="🔄" titulo="Atualização disponível">
    <TextoDaTela>{texto}</TextoDaTela>
    <BotaoDeLink variante="primario" href={linkDoApk('tarvo-relogio.apk')}>
      ⬇ Baixar atualização
    </BotaoDeLink>
    <Botao variante="secundario" onClick={() => void dispensarAtualizacao()}>
      Já instalei / depois
    </Botao>
  </TelaCheia>
)
