/*
 * Builds an NFS-e out of a DPS, reading the amounts from the declaration and working out the ISS
 * and the net value as the authority's totals would show them. The original DPS text is then
 * embedded whole, so the result can be read back like a real note.
 */
import { lerXml, somaDosNos, textoDoNo } from '@/data/servidor/governo/lerXml'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { elementoXml as el, textoDoXml } from '@/esocial/montagem/xml'
import { parteDe } from '../../retencoes/contas'
import { APLICATIVO, DA_RAIZ, DECLARACAO, dataHoraDaSefin } from './xmlDaNota'

interface Autorizacao {
  chaveAcesso: string
  numeroNfse: string
  autorizadaEm: string
  prestador: string
  municipio: string
  /**
   * Null leaves out the base, rate and ISS tags altogether, which is different from a rate of
   * zero.
   */
  issPct: number | null
}

/** A nota que a Sefin faria desta DPS, sem assinatura nem valor: para o provedor simulado e para os testes. */
export function nfseDeEnsaio(dps: string, { issPct, ...autorizacao }: Autorizacao): string {
  const raiz = lerXml(dps)
  const valor = (nome: string) => somaDosNos([raiz], nome)
  const reais = (nome: string, centavos: number) => el(nome, decimalDosCentavos(centavos))
  const iss = parteDe(valor('vServ'), issPct ?? 0)
  // The ISS counts as withheld only when `tpRetISSQN` is 2: with 10,000.00 at 5% that takes
  // another 500.00 off the net value.
  const retido =
    valor('vRetCP') + valor('vRetIRRF') + valor('vRetCSLL') + (textoDoNo(raiz, 'tpRetISSQN') === '2' ? iss : 0)
  const doIss =
    issPct === null ? [] : [reais('vBC', valor('vServ')), el('pAliqAplic', issPct.toFixed(2)), reais('vISSQN', iss)]
  const informacoes = [
    el('xLocPrestacao', autorizacao.municipio),
    el('nNFSe', autorizacao.numeroNfse),
    el('verAplic', APLICATIVO),
    el('dhProc', dataHoraDaSefin(autorizacao.autorizadaEm)),
    el('emit', [el('CNPJ', textoDoNo(raiz, 'CNPJ')), el('xNome', autorizacao.prestador)]),
    el('valores', [...doIss, reais('vTotalRet', retido), reais('vLiq', valor('vServ') - retido)]),
    el('DPS', []),
  ]
  const nota = el('NFSe', [el('infNFSe', informacoes, { Id: `NFS${autorizacao.chaveAcesso}` })], DA_RAIZ)
  // The DPS goes in as text to keep its bytes as signed, minus its own XML declaration. The
  // replacement is a function so that a `$` in the DPS is not read as a pattern.
  return DECLARACAO + textoDoXml(nota).replace('<DPS></DPS>', () => dps.replace(DECLARACAO, ''))
}
