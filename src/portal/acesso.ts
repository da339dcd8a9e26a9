import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { type Ator, atorPode, doServidor, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'

export const acesso: TabelaDeAcesso<Ator> = {
  // Todo pedido passa pelas funções do portal: a linha do tempo conta o que houve, e ninguém a reescreve.
  portal_pedidos: {
    ...leituraDe('portal_pedidos'),
    le: quem => atorPode(quem, 'portalPedidosVer'),
    escreve: () => false,
    indices: [['aberto'], ['funcionarioId', 'criadoEm'], ['criadoEm'], ['tipo', 'dados.dia']],
  },
  // O acesso de cada pessoa ao portal nasce e morre no servidor, junto com a conta dela.
  portal_pessoas: doServidor('portal_pessoas'),
}

const configuraPedidos = (quem: Ator) => atorPode(quem, 'portalPedidosConfigurar')

export const config: RegrasDeConfig = {
  portal_pedidos: {
    le: quem => atorPode(quem, 'portalPedidosVer') || configuraPedidos(quem),
    escreve: configuraPedidos,
  },
  campo_aparencia: { le: quem => quem.role !== null },
}

export const arquivos: RegrasDeArquivos<Ator> = {
  // O que vai com um pedido só se abre pelo pedido.
  portal: {
    le: () => false,
    escreve: () => false,
    especies: ['pdf', 'imagem'],
    maximo: 2 * 1024 * 1024,
    citadosEm: ['portal_pedidos'],
  },
}
