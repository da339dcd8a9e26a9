import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { LIMITE_DE_QUEM_GRAVOU } from '@/comunicacao/avisar/classificarFalhaDeEmail'
import { enviarAviso, type PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { comPadroes } from '@/shell/identidade/identidade'
import {
  type AcompanhamentoDaEscolta,
  caminhoDoAcompanhamento,
  DIAS_DO_LINK,
  destinoDaEscolta,
  enderecoDaEscolta,
} from '../../cliente/servidor/acompanhamento'
import { normalizarEscolta } from '../normalizar'
import type { Escolta } from '../tipos'

const AVISO = 'operacoes.escolta'

/** Um ponto que ainda não se disse, porque o correio estava em baixo; só o servidor o lê. */
export interface PontoPorDizer {
  id: string
  escoltaId: string
  pontoId: string
  em: Date
}
export const pontosPorDizer = (ambiente: string) => `orgs/${ambiente}/escoltas_por_dizer` as const

/** O que talvez tenha saído, e o que passa do que cabe a quem o causou. */
const NAO_SE_REPETE: readonly string[] = [MOTIVOS_DO_CORREIO.incerta, LIMITE_DE_QUEM_GRAVOU]

export interface Passagem extends Pick<PedidoDeAviso, 'causadaPor'> {
  ambiente: string
  escolta: Escolta
  pontoId: string
  /** O correio esteve em baixo, e a escolta já vai mais longe. */
  atrasada?: true
}

/** Diz a quem acompanha a missão que ela passou por um ponto de controle. Falso: vale a pena tentar de novo. */
export async function dizerQuePassou(meios: Meios, passagem: Passagem): Promise<boolean> {
  const { ambiente, escolta, pontoId, causadaPor, atrasada } = passagem
  const { banco, links } = meios
  const { enderecoPublico } = meios.ajustes
  const { id, codigo, pontos, clienteId } = normalizarEscolta(escolta, escolta.id)
  const ordem = pontos.findIndex(ponto => ponto.id === pontoId)
  if (!enderecoPublico || ordem < 0) return true
  const raiz = `orgs/${ambiente}`
  const daMissao = (await banco.ler<AcompanhamentoDaEscolta>(caminhoDoAcompanhamento(ambiente, id)))?.emails ?? []
  const para = daMissao.length
    ? daMissao
    : destinoDoEnvio(await lerClienteComContatos(banco, raiz, clienteId || undefined), AVISO).emails
  if (!para.length) return true
  const nome = pontos[ordem]!.nome || `ponto ${ordem + 1}`
  const token = await links.criar(destinoDaEscolta(ambiente, id), DIAS_DO_LINK)
  const desfecho = await enviarAviso(meios, {
    ambiente,
    aviso: AVISO,
    chave: `escolta:${id}:${pontoId}`,
    causadaPor,
    origem: { colecao: 'escoltas', id },
    para,
    carta: {
      assunto: `Escolta ${codigo}: passou por ${nome}`,
      texto: [
        'Olá,',
        `A escolta ${codigo} passou por ${nome}.`,
        ...(atrasada ? ['Este aviso saiu com atraso: onde ela vai agora está no link.'] : []),
        `Acompanhe por aqui:\n${enderecoDaEscolta(enderecoPublico, token)}`,
        `O link se abre com um código mandado ao seu e-mail, e vale por ${DIAS_DO_LINK} dias.`,
        comPadroes(await banco.ler(`${raiz}/config/layout`)).nomeExibicao,
      ].join('\n\n'),
    },
  })
  return desfecho.ok || !!desfecho.bloqueado || NAO_SE_REPETE.includes(desfecho.motivo)
}
