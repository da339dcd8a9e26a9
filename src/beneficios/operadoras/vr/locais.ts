/*
 * Gathers from the company's settings the delivery places and cost centres a VR file can name,
 * with codes normalised so that they can be compared. The default place is built from the
 * company's own address and contacts, the others from vrLocais. A place without a name goes by
 * code alone, and avisoDoLocalVR warns when that would leave the contacts out.
 */
import { textoAparado } from '@/data/texto/basico'
import { registrosDe } from '../../transporte/valeTransporte'
import type { CentroDeCusto, DadosDaOperadora, LocalDeEntrega } from '../tipos'
import { normalizarCodigo, preenchido } from '../valores'

/** Os últimos campos são só do local padrão. */
export interface CadastroDoLocal extends LocalDeEntrega {
  cnpjAssociado?: string
  nomeEmpresaNoCartao?: string
  emailFinanceiro?: string
  emailsResponsaveis?: string[]
}

export interface LocalDaVR {
  codigo: string
  padrao: boolean
  /** Nulo: vai só o código, e o local tem de existir no portal. */
  cadastro: CadastroDoLocal | null
}

/**
 * The three e-mails keep their positions even when blank, because registrosDoLocal tells them
 * apart by order.
 */
const contatosDoLocalPadrao = (dados: DadosDaOperadora) => ({
  cnpjAssociado: textoAparado(dados.vrCnpjLocal),
  nomeEmpresaNoCartao: textoAparado(dados.vrNomeEmpresaCartao),
  emailFinanceiro: textoAparado(dados.vrEmailFinanceiro),
  emailsResponsaveis: [dados.vrEmailResponsavel1, dados.vrEmailResponsavel2, dados.vrEmailResponsavel3].map(
    textoAparado,
  ),
})

function localPadrao(dados: DadosDaOperadora): LocalDaVR {
  const { cep, logradouro, numero, complemento, bairro, cidade, uf } = dados
  const codigo = normalizarCodigo(dados.vrLocalEntrega)
  const cadastro = {
    codigo,
    nome: dados.vrNomeLocal,
    tipoLogradouro: dados.vrTipoLogradouro,
    interlocutor: dados.responsavel,
    cep,
    logradouro,
    numero,
    complemento,
    bairro,
    cidade,
    uf,
    ...contatosDoLocalPadrao(dados),
  }
  return { codigo, padrao: true, cadastro: preenchido(dados.vrNomeLocal) ? cadastro : null }
}

/**
 * The default goes in first, and callers rely on finding it at index 0. Later entries with a blank
 * code or one already listed are skipped, so on a repeat the first wins.
 */
export function locaisDeEntregaVR(dados: DadosDaOperadora): LocalDaVR[] {
  const locais = [localPadrao(dados)]
  for (const local of registrosDe(dados.vrLocais)) {
    const codigo = normalizarCodigo(local.codigo)
    if (codigo && !locais.some(outro => outro.codigo === codigo))
      locais.push({ codigo, padrao: false, cadastro: preenchido(local.nome) ? { ...local, codigo } : null })
  }
  return locais
}

/**
 * Blank codes stay in; the callers filter them out.
 */
export const centrosDeCustoVR = (dados: DadosDaOperadora): (CentroDeCusto & { codigo: string })[] =>
  registrosDe(dados.vrCentrosCusto).map(centro => ({ ...centro, codigo: normalizarCodigo(centro.codigo) }))

export const avisoDoLocalVR = (dados: DadosDaOperadora): string | null =>
  !preenchido(dados.vrNomeLocal) && preenchido(contatosDoLocalPadrao(dados))
    ? 'a associação de CNPJ e os e-mails dos responsáveis só vão junto com o endereço do local de entrega — preencha o nome do local em Parâmetros DP → Benefícios → VR, senão eles ficam fora do arquivo.'
    : null
