import { X509Certificate } from 'node:crypto'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { CertificadoFiscal } from '@/cadastro/tipos'
import { diaNoFuso } from '@/data/calendario/fuso'
import { abrirEnviado } from '@/data/servidor/governo/abrirEnviado'
import { apagarCertificado, guardarCertificado, resumoDoCertificado } from '@/data/servidor/governo/certificado'
import { umId } from '@/data/servidor/umId'
import { formatarCnpj } from '@/data/texto/documento'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { naMesa } from '../../eventos/servidor/mesa'
import { COLECOES_DA_REINF } from '../../reinf/tipos'

/** Um A1 com a cadeia inteira fica em torno de 10 kB. */
const MAIOR_ARQUIVO_EM_BASE64 = 140_000

export const envioDoCertificado = z.object({
  empresaId: umId,
  pfxBase64: z.string().min(1).max(MAIOR_ARQUIVO_EM_BASE64),
  senha: z.string().max(200),
})

/** No e-CNPJ o nome vem como "RAZÃO SOCIAL:CNPJ". */
const nomeDoTitular = (pem: string) => /^CN=([^:\n]*)/m.exec(new X509Certificate(pem).subject)?.[1] ?? ''

/** Venha da tela do eSocial ou da configuração fiscal, o certificado passa a valer para os dois. */
export const receberCertificado = (
  { empresaId, pfxBase64, senha }: z.output<typeof envioDoCertificado>,
  contexto: Contexto,
) =>
  naMesa(contexto, async mesa => {
    const { nome, cnpj } = await mesa.empresa(empresaId)
    const certificado = await abrirEnviado(contexto, { pfxBase64, senha, empresa: { nome, cnpj } })
    await guardarCertificado(contexto, mesa.orgId, empresaId, certificado, mesa.t)
    const certificadoFiscal: CertificadoFiscal = {
      titular: nomeDoTitular(certificado.titular),
      cnpj: certificado.cnpj,
      validade: diaNoFuso(certificado.validoAte),
    }
    mesa.t.atualizar(`${mesa.raiz}/empresas/${empresaId}`, { certificadoFiscal })
    mesa.anotar('certificado', empresaId, `Certificado do CNPJ ${formatarCnpj(certificado.cnpj)} guardado`)
    // O que esperava por ele já não espera pela hora da tentativa seguinte: o prazo pode ser hoje.
    const esperam = await mesa.eventos(['empresaId', '==', empresaId], ['situacao', '==', 'na_fila'])
    for (const { id, tentativas } of esperam) if (tentativas) mesa.mudarEvento(id, { proximaTentativaEm: null })
    return { ...resumoDoCertificado(certificado), validade: certificadoFiscal.validade }
  })

/** Só sai do cofre se nem o eSocial nem a EFD-Reinf da empresa falam com o governo. */
export const retirarDaNotaFiscal = (empresaId: string, contexto: Contexto) =>
  naMesa(contexto, async mesa => {
    const configs = await Promise.all(
      [COLECOES_DO_ESOCIAL, COLECOES_DA_REINF].map(({ config }) => mesa.ler<{ ambiente?: string }>(config, empresaId)),
    )
    const mantidoPeloEsocial = configs.some(config => ['restrita', 'producao'].includes(config?.ambiente ?? ''))
    if (!mantidoPeloEsocial) await apagarCertificado(contexto, mesa.orgId, empresaId, mesa.t)
    mesa.t.atualizar(`${mesa.raiz}/empresas/${empresaId}`, { certificadoFiscal: new MarcaDeEscrita({ $m: 'apagar' }) })
    mesa.anotar(
      'certificado',
      empresaId,
      mantidoPeloEsocial ? 'Certificado retirado da nota fiscal' : 'Certificado apagado',
    )
    return { mantidoPeloEsocial }
  })
