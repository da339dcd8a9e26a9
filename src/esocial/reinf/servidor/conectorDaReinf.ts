/*
 * Supplies the three operations the queue needs to talk to the Receita: sign, send a batch and
 * consult it by protocol. In the 'falso' environment they are played out against the database,
 * where sending stores the future answer and consulting reads it back. In the other environments
 * they go over the network with the company's certificate. Both kinds return a status and a text,
 * so the caller handles them alike.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { criarAssinador } from '@/data/servidor/governo/assinatura'
import { certificadoParaUsar } from '@/data/servidor/governo/certificado'
import { chamarOGoverno } from '@/data/servidor/governo/chamarOGoverno'
import { raizDaInscricao } from '@/data/texto/documento'
import type { AmbienteDoEvento } from '../../tipos'
import { COLECOES_DA_REINF, type EventoReinf } from '../tipos'
import { processarLoteDaReinf } from './receitaDoEnsaio'

type Resposta = Promise<{ status: number; texto: string }>

export interface ConectorDaReinf {
  assinar(xml: string): string
  enviar(lote: string): Resposta
  consultar(protocolo: string): Resposta
}

function conectorDoEnsaio({ banco }: Meios, raiz: string, contribuinte: string): ConectorDaReinf {
  // Only the digits of the protocol enter the path, so a dot or slash in it cannot change the
  // document reached. Writing and reading must both go through here to find the same answer.
  const guardado = (protocolo: string) => `${raiz}/${COLECOES_DA_REINF.ensaio}/${protocolo.replace(/\D/g, '')}` as const
  return {
    assinar: xml => xml,
    async enviar(lote) {
      // The R-2020 events already accepted in this environment are handed to the simulation
      // together with the batch.
      const aceitos = await banco.buscar<EventoReinf>(`${raiz}/${COLECOES_DA_REINF.eventos}`, {
        filtros: [
          ['contribuinte', '==', contribuinte],
          ['situacao', '==', 'aceito'],
          ['ambiente', '==', 'falso'],
          ['tipo', '==', 'R-2020'],
        ],
      })
      const { protocolo, recepcao, consulta } = processarLoteDaReinf(lote, aceitos, agoraEmISO())
      await banco.gravar(guardado(protocolo), { consulta })
      return { status: 201, texto: recepcao }
    },
    async consultar(protocolo) {
      const lote = await banco.ler<{ consulta: string }>(guardado(protocolo))
      // An unknown protocol gives 404 and an empty text instead of throwing.
      return { status: lote ? 200 : 404, texto: lote?.consulta ?? '' }
    },
  }
}

/** Lança quando a empresa não tem um certificado que valha. */
export async function conectorDaReinf(
  meios: Meios,
  orgId: string,
  empresa: Empresa,
  ambiente: AmbienteDoEvento,
): Promise<ConectorDaReinf> {
  // Returns before the certificate is fetched, so the rehearsal works for a company that has none.
  if (ambiente === 'falso') return conectorDoEnsaio(meios, `orgs/${orgId}`, raizDaInscricao(1, empresa.cnpj))
  const ligacao = { ajustes: meios.ajustes, certificado: await certificadoParaUsar(meios, orgId, empresa) }
  // The REINF_ENDERECO setting, when filled, wins over both addresses; otherwise anything but
  // 'producao' goes to the 'pre-' host.
  const endereco =
    meios.ajustes.variaveis.REINF_ENDERECO ||
    `https://${ambiente === 'producao' ? '' : 'pre-'}reinf.receita.economia.gov.br`
  const cabecalhos = { 'Content-Type': 'application/xml' }
  return {
    assinar: criarAssinador(ligacao.certificado, 'id'),
    enviar: corpo => chamarOGoverno(ligacao, { url: `${endereco}/recepcao/lotes`, cabecalhos, corpo }),
    consultar: protocolo =>
      chamarOGoverno(ligacao, { url: `${endereco}/consulta/lotes/${encodeURIComponent(protocolo)}` }),
  }
}
