import { paraISO } from '@/data/calendario/fuso'
import { filhosDe, lerXml, type NoDoXml, primeiroNo, somaDosNos, textoDoNo } from '@/data/servidor/governo/lerXml'
import type { NotaFiscalServico as Nota } from '../../tipos'

export interface NfseLida {
  xml: string
  chaveAcesso: string
  numeroNfse: string
  autorizadaEm: string
  /** O que o governo escreveu, a conta que ele fez, e a declaração da empresa que vem dentro. */
  nota: NoDoXml
  apurado: NoDoXml
  dps: NoDoXml
}

/** Lança se falta qualquer coisa: o que não se lê inteiro não é uma autorização. */
export function lerNfse(xml: string): NfseLida {
  const nota = primeiroNo(lerXml(xml), 'infNFSe')
  const apurado = filhosDe(nota).find(({ localName }) => localName === 'valores')
  const dps = primeiroNo(nota, 'infDPS')
  const chaveAcesso = /^NFS([0-9A-Z]{50})$/.exec(nota?.getAttribute('Id') ?? '')?.[1]
  const numeroNfse = textoDoNo(nota, 'nNFSe')
  const autorizadaEm = paraISO(textoDoNo(nota, 'dhProc'))
  const temValores = [somaDosNos([dps], 'vServ'), somaDosNos([apurado], 'vLiq')].every(centavos => centavos > 0)
  const somam = ['vBC', 'pAliqAplic', 'vISSQN'].every(nome => somaDosNos([apurado], nome) >= 0)
  if (!nota || !apurado || !dps || !chaveAcesso || !numeroNfse || !autorizadaEm || !temValores || !somam)
    throw new Error('A nota que a Sefin devolveu não pôde ser lida.')
  return { xml, chaveAcesso, numeroNfse, autorizadaEm, nota, apurado, dps }
}

export function documentoDe(pessoa: NoDoXml | undefined): string {
  return textoDoNo(pessoa, 'CNPJ') || textoDoNo(pessoa, 'CPF')
}

/** Um contrato repete tomador e valor todo mês, e a substituta pode repetir tudo da antiga. */
export const nfseEhDaNota = ({ dps }: NfseLida, nota: Nota): boolean =>
  documentoDe(primeiroNo(dps, 'toma')) === nota.tomador.documento &&
  somaDosNos([dps], 'vServ') === nota.valores.servicoCentavos &&
  textoDoNo(dps, 'dCompet') === nota.dataCompetencia &&
  textoDoNo(dps, 'chSubstda') === (nota.substituicao?.chaveAcesso ?? '')

/** O governo aplica a alíquota do município, e é a conta dele que vale. */
export function valoresAutorizados({ apurado }: NfseLida, { valores }: Nota): Nota['valores'] {
  const liquidoCentavos = somaDosNos([apurado], 'vLiq')
  return {
    ...valores,
    baseIssCentavos: somaDosNos([apurado], 'vBC') || valores.baseIssCentavos,
    issPct: textoDoNo(apurado, 'pAliqAplic') ? somaDosNos([apurado], 'pAliqAplic') / 100 : null,
    issCentavos: somaDosNos([apurado], 'vISSQN'),
    totalRetidoCentavos: valores.servicoCentavos - liquidoCentavos,
    liquidoCentavos,
  }
}
