import type { PessoaDoPortal } from '@/sessao/tipos'
import type { AvisoDaEquipe } from './avisos/AlarmeDaCentral'
import type { PedidoDoPortal } from './pedidos/tipos'
import type { PontoDoRastro } from './posicao/compartilhar'
import type { PosicaoAoVivo } from './posicao/posicaoAoVivo'
import type { RespostaAnterior, RespostaDoPublicado } from './respostas'

declare module '@/data/leituras/colecoes' {
  interface Colecoes {
    equipe_avisos: AvisoDaEquipe
    equipe_localizacoes: PosicaoAoVivo & { id: string }
    equipe_rastro: PontoDoRastro & { id: string }
    portal_pedidos: PedidoDoPortal
    portal_pessoas: PessoaDoPortal
    portal_respostas_anteriores: RespostaAnterior
    respostas_dos_publicados: RespostaDoPublicado
  }
}
