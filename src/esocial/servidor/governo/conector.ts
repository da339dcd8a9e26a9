/*
 * Chooses how a company's batches reach an environment and hides the choice behind one interface.
 * The caller signs each event, sends the assembled batch and later consults it by protocol,
 * without knowing whether the rehearsal or the government's service answers. For the real service,
 * the same certificate signs the events and opens the connection.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import { criarAssinador } from '@/data/servidor/governo/assinatura'
import { certificadoParaUsar } from '@/data/servidor/governo/certificado'
import type { AmbienteDoEvento } from '../../tipos'
import { conectorDoEnsaio } from './ensaio/conectorDoEnsaio'
import { xmlDaConsulta } from './lote'
import { chamarOEsocial } from './servicosDoEsocial'

/** O caminho de uma empresa até um ambiente; as respostas são o XML do governo. */
export interface ConectorDoEsocial {
  /** O CNPJ de quem transmite. */
  transmissor: string
  assinar(xml: string): string
  enviar(lote: string): Promise<string>
  consultar(protocolo: string): Promise<string>
}

export async function conectorDoEsocial(
  meios: Meios,
  orgId: string,
  empresa: Empresa,
  ambiente: AmbienteDoEvento,
): Promise<ConectorDoEsocial> {
  // Leaves before the certificate is requested, so the rehearsal works for a company that has
  // none.
  if (ambiente === 'falso') return conectorDoEnsaio(meios.banco, orgId, empresa)
  const certificado = await certificadoParaUsar(meios, orgId, empresa)
  const ligacao = { ajustes: meios.ajustes, certificado, ambiente }
  return {
    transmissor: certificado.cnpj,
    assinar: criarAssinador(certificado),
    enviar: lote => chamarOEsocial(ligacao, 'EnviarLoteEventos', lote),
    consultar: protocolo => chamarOEsocial(ligacao, 'ConsultarLoteEventos', xmlDaConsulta(protocolo)),
  }
}
