import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { ehCriacao, naoApaga, soMudou } from '@nuvem/comum/mudanca'
import { type Ator, atorPode, atorPodeMudar, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { type ColecaoConhecida, leColecaoInteira } from '@/sessao/permissoes/dados'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { gravaDocumentoPublicado, publica } from './regrasDeGravacao'

/** A central chama e avisa; a pessoa só marca, no que é para ela, que atendeu ou leu. */
const daCentralParaUm = (colecao: ColecaoConhecida, marca: string) => ({
  ...leituraDe(colecao),
  escreve: (quem: Ator, mudanca: MudancaDeDocumento) =>
    (mudanca.id === quem.uid && soMudou(mudanca, [marca])) ||
    (leColecaoInteira(colecao, quem) && atorPodeMudar(quem, mudanca)),
})

/** No mapa da central só aparece quem trabalha: um cliente, ou o portal de um colaborador, não se põe nele. */
const dizOndeEsta = (quem: Ator, { depois }: MudancaDeDocumento): boolean =>
  temPapel(quem, ...QUEM_TRABALHA) && depois?.uid === quem.uid

/** De que empresa é quem se vê no mapa sabe-se pela ficha. A conta sem ficha é de todas. */
const assinaOndeEsta = ({ perfil }: Ator) => ({ funcionarioId: perfil?.funcionarioId || null })

export const acesso: TabelaDeAcesso<Ator> = {
  documentos_publicados: {
    ...leituraDe('documentos_publicados'),
    escreve: gravaDocumentoPublicado,
    indices: [['funcionarioId']],
  },
  respostas_dos_publicados: {
    ...leituraDe('respostas_dos_publicados'),
    escreve: () => false,
    copiaDe: {
      colecao: 'documentos_publicados',
      campos: ['funcionarioId', 'empresaId', 'tipo', 'referencia', 'titulo', 'publicadoEm', 'abertoEm', 'ciencia'],
    },
    indices: [['referencia', 'tipo'], ['funcionarioId']],
  },
  portal_respostas_anteriores: {
    ...leituraDe('portal_respostas_anteriores'),
    escreve: (quem, mudanca) => ehCriacao(mudanca) && publica(quem),
    indices: [['funcionarioId'], ['referencia', 'tipo'], ['documentoId']],
  },
  // Todo pedido passa pelas funções do portal: a linha do tempo conta o que houve, e ninguém a reescreve.
  portal_pedidos: {
    ...leituraDe('portal_pedidos'),
    le: quem => atorPode(quem, 'portalPedidosVer'),
    escreve: () => false,
    indices: [['aberto'], ['funcionarioId', 'criadoEm'], ['criadoEm']],
  },
  // O acesso de cada pessoa ao portal nasce e morre no servidor, junto com a conta dela.
  portal_pessoas: { ...leituraDe('portal_pessoas'), escreve: () => false },

  equipe_localizacoes: {
    ...leituraDe('equipe_localizacoes'),
    assina: assinaOndeEsta,
    gravaForaDasLinhas: true,
    escreve: (quem, mudanca) =>
      naoApaga(mudanca)
        ? mudanca.id === quem.uid && dizOndeEsta(quem, mudanca)
        : leColecaoInteira('equipe_localizacoes', quem) &&
          estaAoAlcance('equipe_localizacoes', quem, { id: mudanca.id, dados: mudanca.antes! }) &&
          atorPodeMudar(quem, mudanca),
  },
  // O rastro conta por onde a pessoa andou: ninguém o reescreve depois.
  equipe_rastro: {
    ...leituraDe('equipe_rastro'),
    assina: assinaOndeEsta,
    gravaForaDasLinhas: true,
    escreve: (quem, mudanca) =>
      ehCriacao(mudanca) && dizOndeEsta(quem, mudanca) && mudanca.id.startsWith(`${quem.uid}_`),
    indices: [['uid', 'dia'], ['dia']],
  },
  equipe_pings: daCentralParaUm('equipe_pings', 'atendidoEm'),
  equipe_avisos: daCentralParaUm('equipe_avisos', 'lidoEm'),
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
