/*
 * Turns a parsed NFS-e into the ordered boxes of label and value texts that make up its printed
 * sheet. Each value is read by tag name from one of three nodes: the government's note, the totals
 * it worked out, or the company's declaration inside it. Small helpers format what they find and
 * leave an absent field as empty text, so a missing optional tag does not stop the sheet.
 */
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { filhosDe, type NoDoXml, primeiroNo, somaDosNos, textoDoNo } from '@/data/servidor/governo/lerXml'
import { mascaraDeCep } from '@/data/texto/cep'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import { formatarCodigoNacional } from '../../fiscal/codigos'
import { documentoDe, type NfseLida } from './lerNfse'

type Campo = readonly [rotulo: string, valor: string]

export interface QuadroDoDanfse {
  titulo: string
  /** Os campos de uma linha repartem a largura da folha. */
  linhas: Campo[][]
}

/**
 * Keyed by the text of `opSimpNac`; the caller turns a code outside this table into an empty
 * value.
 */
const SIMPLES: Readonly<Record<string, string>> = { 1: 'Não optante', 2: 'MEI', 3: 'Optante (ME/EPP)' }

/**
 * The text is tested before the sum so that an absent tag stays blank instead of printing as a
 * zero amount. A tag that is present with 0.00 is still formatted.
 */
const reais = (no: NoDoXml | undefined, nome: string) => textoDoNo(no, nome) && formatarCentavos(somaDosNos([no], nome))
/**
 * The figure is kept as the XML wrote it, only with a decimal comma: "5.00" becomes "5,00%".
 */
const textoDaTaxa = (no: NoDoXml | undefined, nome: string) =>
  textoDoNo(no, nome) && `${textoDoNo(no, nome).replace('.', ',')}%`
/**
 * Empty parts are dropped before joining, so no separator is left hanging: ', ' with 'Rua A', ''
 * and 'Centro' gives 'Rua A, Centro'.
 */
const juntar = (separador: string, ...partes: string[]) => partes.filter(Boolean).join(separador)

/**
 * Serves both the provider and the customer. The fields in `outros` enter the second row, between
 * the document and the e-mail, which is how the provider gets its two additional fields there.
 */
function pessoa(no: NoDoXml | undefined, ...outros: Campo[]): Campo[][] {
  const ler = (nome: string) => textoDoNo(no, nome)
  const documento = documentoDe(no)
  const rua = juntar(', ', ler('xLgr'), ler('nro'), ler('xCpl'), ler('xBairro'))
  return [
    [['Nome / razão social', ler('xNome')]],
    [['CNPJ / CPF', (ler('CPF') ? formatarCpf : formatarCnpj)(documento)], ...outros, ['E-mail', ler('email')]],
    [
      [
        'Endereço',
        juntar(' · ', rua, ler('CEP') && `CEP ${mascaraDeCep(ler('CEP'))}`, ler('cMun') && `IBGE ${ler('cMun')}`),
      ],
    ],
  ]
}

function ibsECbs({ nota, dps }: NfseLida): QuadroDoDanfse[] {
  const codigos = primeiroNo(dps, 'IBSCBS')
  // Only direct children of the note are searched, because the declaration nested inside it has an
  // `IBSCBS` of its own, with codes instead of totals. A deep search could stop at that one.
  const conta = filhosDe(nota).find(({ localName }) => localName === 'IBSCBS')
  const linha: Campo[] = [
    ['CST / cClassTrib', juntar(' / ', textoDoNo(codigos, 'CST'), textoDoNo(codigos, 'cClassTrib'))],
    ['Indicador da operação', textoDoNo(codigos, 'cIndOp')],
    ['IBS', reais(conta, 'vIBSTot')],
    ['CBS', reais(conta, 'vCBS')],
  ]
  // Returns a list of one or none so that the caller can spread it: a declaration without the
  // group gets no box at all.
  return codigos ? [{ titulo: 'IBS / CBS', linhas: [linha] }] : []
}

/**
 * Builds one paragraph from up to three sentences, each left out when its source tag is empty.
 */
function informacoesComplementares({ nota, dps }: NfseLida): string {
  const porEsfera = [
    ['federais', 'Fed'],
    ['estaduais', 'Est'],
    ['municipais', 'Mun'],
  ].map(([nome, sigla]) => textoDaTaxa(dps, `pTotTrib${sigla}`) && `${nome} ${textoDaTaxa(dps, `pTotTrib${sigla}`)}`)
  // With federal 13.45 and municipal 5.00 this gives "federais 13,45%; municipais 5,00%". The
  // `pTotTribSN` rate goes in without a sphere name.
  const aproximados = juntar('; ', ...porEsfera, textoDaTaxa(dps, 'pTotTribSN'))
  const substituida = textoDoNo(dps, 'chSubstda')
  return juntar(
    ' ',
    aproximados && `Tributos aproximados (Lei 12.741/2012): ${aproximados}.`,
    substituida && `Substitui a NFS-e de chave ${substituida}.`,
    textoDoNo(nota, 'xOutInf'),
  )
}

/** Tudo sai do XML autorizado, nada do cadastro de hoje. */
export function conteudoDoDanfse(nfse: NfseLida): QuadroDoDanfse[] {
  const { nota, dps, apurado } = nfse
  const daDps = (nome: string) => textoDoNo(dps, nome)
  const emitente = primeiroNo(nota, 'emit')
  // Each argument after the title is one row, so passing two arrays gives two rows, while `pessoa`
  // is spread because it already returns rows.
  const quadro = (titulo: string, ...linhas: Campo[][]) => ({ titulo, linhas })
  return [
    quadro(
      'Identificação',
      [
        ['Número da NFS-e', nfse.numeroNfse],
        ['Competência', diaBr(daDps('dCompet'))],
        ['Emissão da NFS-e', dataHoraBr(nfse.autorizadaEm)],
      ],
      [
        ['Número da DPS', daDps('nDPS')],
        ['Série da DPS', daDps('serie')],
        ['Emissão da DPS', dataHoraBr(daDps('dhEmi'))],
      ],
    ),
    quadro(
      'Prestador',
      ...pessoa(
        emitente,
        ['Inscrição municipal', textoDoNo(emitente, 'IM') || daDps('IM')],
        ['Simples Nacional', SIMPLES[daDps('opSimpNac')] ?? ''],
      ),
    ),
    quadro('Tomador', ...pessoa(primeiroNo(dps, 'toma'))),
    quadro(
      'Serviço prestado',
      [
        ['Código de tributação nacional', formatarCodigoNacional(daDps('cTribNac'))],
        ['Código municipal', daDps('cTribMun')],
        ['NBS', daDps('cNBS')],
        ['Local da prestação', textoDoNo(nota, 'xLocPrestacao')],
      ],
      [['Descrição', daDps('xDescServ')]],
    ),
    quadro('Tributação municipal', [
      ['Base de cálculo do ISSQN', reais(apurado, 'vBC')],
      ['Alíquota aplicada', textoDaTaxa(apurado, 'pAliqAplic')],
      ['ISSQN apurado', reais(apurado, 'vISSQN')],
      ['Retenção do ISSQN', daDps('tpRetISSQN') === '1' ? 'Não retido' : 'Retido pelo tomador'],
    ]),
    quadro('Tributação federal', [
      ['INSS retido', reais(dps, 'vRetCP')],
      ['IRRF retido', reais(dps, 'vRetIRRF')],
      ['PIS, COFINS e CSLL retidos', reais(dps, 'vRetCSLL')],
      ['PIS / COFINS próprios', juntar(' / ', reais(dps, 'vPis'), reais(dps, 'vCofins'))],
    ]),
    ...ibsECbs(nfse),
    quadro('Valor total da NFS-e', [
      ['Valor do serviço', reais(dps, 'vServ')],
      ['Total das retenções', reais(apurado, 'vTotalRet')],
      ['Valor líquido', reais(apurado, 'vLiq')],
    ]),
    quadro('Informações complementares', [['', informacoesComplementares(nfse)]]),
  ]
}
