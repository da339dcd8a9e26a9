import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'

/** O que está no lugar do id no endereço de quem ainda não foi cadastrado. */
export const FICHA_NOVA = 'nova'

const perguntarAntesDeSair = () =>
  pedirConfirmacao({
    titulo: 'Sair sem salvar?',
    mensagem: 'O que você mudou nesta ficha ainda não foi salvo.',
    tom: 'atencao',
    confirmar: 'Sair sem salvar',
    cancelar: 'Continuar na ficha',
  })

export const useSaidaComPergunta = (fichaId: string | null, alterada: boolean, salvando: boolean): void =>
  usePerguntaAoSair({
    alterada,
    salvando,
    saiDoRegistro: ({ search }) => new URLSearchParams(search).get('ficha') !== (fichaId ?? FICHA_NOVA),
    perguntar: perguntarAntesDeSair,
  })
