/*
 * Lists the Pix keys that changed and lets the user mark the ones confirmed by phone. It holds no
 * state: `conferidas` comes from the parent, and a click hands back a new list of ids, with the
 * clicked one added or removed.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { ChaveTrocada } from './chavesTrocadas'

/**
 * An empty former key reads as 'nenhuma', and the changes are joined into one sentence with date
 * and author.
 */
const quemTrocou = ({ era, trocas }: ChaveTrocada): string =>
  `Antes: ${era || 'nenhuma'}. Mudou ${emLista(trocas.map(({ por, em }) => `em ${dataHoraBrAs(em)}, por ${por}`))}.`

interface Props {
  trocadas: readonly ChaveTrocada[]
  conferidas: readonly string[]
  aoConferir: (conferidas: string[]) => void
  erro: string | false | null | undefined
}

export const ChavesPorConferir = ({ trocadas, conferidas, aoConferir, erro }: Props) => (
  <GrupoForm
    label="Chaves Pix que mudaram"
    required
    error={erro}
    hint="Ligue a quem recebe, no telefone que já tinha, e marque a chave que estiver certa."
  >
    {trocadas.map(trocada => (
      <LinhaDeMarcar
        key={trocada.id}
        checked={conferidas.includes(trocada.id)}
        aoMudar={marcada =>
          aoConferir(marcada ? [...conferidas, trocada.id] : conferidas.filter(id => id !== trocada.id))
        }
        detalhe={quemTrocou(trocada)}
      >
        Conferi: {trocada.nome} recebe em {trocada.agora}
      </LinhaDeMarcar>
    ))}
  </GrupoForm>
)
