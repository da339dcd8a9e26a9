import { ErroDaNuvem } from '@nuvem/comum/erros'
import { z } from 'zod'
import { acompanhaOEsocial } from '@/cadastro/esocial/direitos'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { certificadoGuardado, resumoDoCertificado } from '@/data/servidor/governo/certificado'
import { umId } from '@/data/servidor/umId'
import { naMesa } from '../../eventos/servidor/mesa'

/** O que o cofre não abre mais é como se não estivesse lá: a tela tem de deixar enviar outro. */
function semCertificado(erro: unknown): null {
  if (erro instanceof ErroDaNuvem && erro.code === 'failed-precondition') return null
  throw erro
}

export default acaoDoEsocial({
  entrada: z.object({ empresaId: umId }),
  quem: acompanhaOEsocial,
  executar: async ({ empresaId }, contexto) => ({
    ambiente: await naMesa(contexto, mesa => mesa.ambiente(empresaId)),
    certificado: resumoDoCertificado(
      await certificadoGuardado(contexto, contexto.ator.orgId, empresaId).catch(semCertificado),
    ),
  }),
})
