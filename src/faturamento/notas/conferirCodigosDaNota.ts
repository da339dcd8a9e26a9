/*
 * Compares the codes and the rate of a note with known rules and with the municipal fiscal base,
 * and returns warnings with the way to correct each one. Three checks run independently: the
 * service as catalogued, the municipality where it is provided, and the route by which the company
 * issues. Their lists are joined in that order. Nothing is changed in the note.
 */
import { percentualEmTexto } from '@/data/texto/numeros'
import {
  BASE_MUNICIPAL,
  type BaseMunicipal,
  fonteEmTexto,
  municipioNaBase,
  servicoNaBase,
} from '../fiscal/baseMunicipal'
import { formatarCodigoNacional, mesmaAliquota } from '../fiscal/codigos'
import type { ProvedorDaNota } from '../fiscal/dadosFiscaisDaEmpresa'
import { lerItemDaLc116 } from '../fiscal/municipios'
import type { ServicoFiscal } from '../fiscal/tipos'

export interface AvisoDeCodigo {
  texto: string
  comoCorrigir: string
  /**
   * Always true for the service rules. In the others it repeats the mark of the base entry
   * consulted, so a warning is only as firm as its source.
   */
  verificado: boolean
}

interface CodigosDaNota {
  servico: ServicoFiscal
  /**
   * The place of the service, which may differ from municipioEmissorIbge, the issuer's own. Each
   * goes to a different check.
   */
  municipioIbge: string
  cTribMun?: string
  issPct: number | null
  provedor: ProvedorDaNota
  municipioEmissorIbge: string
}

const NBS_DE_SISTEMAS = '118023000'
/**
 * Left out of the suggestions for guard services, even if the base lists them among the options.
 */
const NBS_QUE_NAO_SAO_DE_VIGILANTE = [NBS_DE_SISTEMAS, '118022000']
const NO_CATALOGO =
  'Corrija em Configuração fiscal → Catálogo de serviços (ou use "Aplicar a base fiscal") e confirme com o contador.'

/**
 * Joins the remaining options with " ou ". When the base has none, or the filter removes them all,
 * the join gives an empty text and the two fixed codes take over.
 */
const opcoesDeNbs = (base: BaseMunicipal) =>
  (base.nbsOpcoes.vigilancia ?? [])
    .filter(({ nbs }) => !NBS_QUE_NAO_SAO_DE_VIGILANTE.includes(nbs))
    .map(({ formatado, descricao }) => `${formatado} (${descricao.toLowerCase()})`)
    .join(' ou ') || '1.1802.50.00 ou 1.1802.90.00'

function avisosDoServico(servico: ServicoFiscal, base: BaseMunicipal): AvisoDeCodigo[] {
  const { id, cTribNac, nbs, incidencia } = servico
  // The normalised item has no leading zero, hence '7.10' here beside the six digits of '071001'.
  const item = lerItemDaLc116(servico.itemLc116)
  const nome = servico.nome || 'do serviço'
  // Returns a list of one, and each rule below returns right away, so a service gets at most one
  // of these warnings.
  const aviso = (texto: string, comoCorrigir = NO_CATALOGO) => [{ texto, comoCorrigir, verificado: true }]
  if (item === '7.10' && cTribNac === '071001')
    return aviso(
      `O serviço "${nome}" usa o código nacional 07.10.01, que é limpeza de VIAS E LOGRADOUROS PÚBLICOS, parques e jardins. Limpeza de imóveis (predial) é 07.10.02 (Anexo B v1.01 da NFS-e).`,
    )
  if (item === '7.11' && cTribNac === '071101')
    return aviso(
      `O serviço "${nome}" usa o código nacional 07.11.01, que é DECORAÇÃO. Jardinagem é 07.11.02 (Anexo B v1.01 da NFS-e).`,
    )
  // The code suits monitoring, so a service with that id, or with "monitor" in its name in upper
  // or lower case, is spared.
  if (item === '11.02' && nbs === NBS_DE_SISTEMAS && id !== 'monitoramento' && !/monitor/i.test(nome))
    return aviso(
      `A NBS 1.1802.30.00 do serviço "${nome}" é "serviços de SISTEMAS de segurança" (alarme, monitoramento). Para vigilância com vigilante, a correlação oficial (Anexo VIII v1.01) traz ${opcoesDeNbs(base)}.`,
      'O contador escolhe a NBS em Configuração fiscal → Catálogo de serviços.',
    )
  // An empty incidencia gives no warning: only one filled in with another place does.
  if (item === '17.05' && incidencia && incidencia !== 'tomador')
    return aviso(
      `Fornecimento de mão de obra (17.05) tem o ISS devido no ESTABELECIMENTO DO TOMADOR, não no posto (LC 116, art. 3º, XX) — o serviço "${nome}" está marcado de outro jeito.`,
      'Em Configuração fiscal → Catálogo de serviços, "ISS devido em": Estabelecimento do tomador.',
    )
  return []
}

function avisosDoMunicipio(nota: CodigosDaNota, base: BaseMunicipal): AvisoDeCodigo[] {
  const { cTribMun, issPct } = nota
  const municipio = municipioNaBase(nota.municipioIbge, base)
  const entrada = servicoNaBase(municipio, nota.servico)
  // Without the municipality or the service in the base there is nothing to compare, and silence
  // here does not mean the codes were confirmed.
  if (!municipio || !entrada) return []
  const [{ nome }, codigo, fonte] = [municipio, formatarCodigoNacional(entrada.cTribNac), `(${fonteEmTexto(entrada)})`]
  const avisos: AvisoDeCodigo[] = []
  // The warnings about this municipality inherit the verification of the same entry, the one whose
  // source is quoted in the text.
  const avisar = (texto: string, comoCorrigir: string) =>
    avisos.push({ texto, comoCorrigir, verificado: entrada.verificado })
  // These two cases exclude each other: either the base names a municipal code that the note lacks
  // or contradicts, or the choice depends on the activity and the note has none. The checks after
  // them are separate and may add their own warnings.
  if (entrada.cTribMun && entrada.cTribMun !== cTribMun)
    avisar(
      cTribMun
        ? `A base fiscal diz que ${nome} usa o código municipal ${entrada.cTribMun} para ${codigo} — a nota leva ${cTribMun} ${fonte}.`
        : `A base fiscal diz que ${nome} exige o código municipal ${entrada.cTribMun} para ${codigo} — a nota vai sem ele e a Sefin pode recusar (E0312) ${fonte}.`,
      `Preencha "Código municipal" → ${nome}/RJ no serviço (Configuração fiscal → Catálogo de serviços) — ou use "Aplicar a base fiscal". Confira com o contador.`,
    )
  else if (entrada.dependeDaAtividade && !cTribMun)
    avisar(
      `Em ${nome}, o código municipal de ${codigo} depende da ATIVIDADE (a base não escolhe um) — a nota vai sem ele ${fonte}.`,
      `Veja a tabela de desdobros de ${nome} com o contador e preencha "Código municipal" no serviço.`,
    )
  // Runs only with both rates known. The remedy cites the item taken from the formatted code:
  // 07.10.02 is cut to 07.10 and becomes 7.10, while 11.02.01 gives 11.02.
  if (issPct !== null && entrada.aliquota !== undefined && !mesmaAliquota(issPct, entrada.aliquota))
    avisar(
      `A nota leva ISS de ${percentualEmTexto(issPct)}, mas a base fiscal diz ${percentualEmTexto(entrada.aliquota)} em ${nome} para ${codigo} ${fonte}.`,
      `Confira com o contador a alíquota de ${nome} para o item ${codigo.slice(0, 5).replace(/^0/, '')} em Configuração fiscal → Municípios.`,
    )
  // Looks at the code the note carries, not the one the base suggests. It only informs: no amount
  // is recalculated.
  if (cTribMun && entrada.admiteDeducao?.includes(cTribMun))
    avisar(
      `Em ${nome}, o código ${codigo} com o desdobro ${cTribMun} admite dedução ou redução da base do ISS ${fonte}. O sistema calcula o ISS sobre o valor cheio da nota — deduzir material é decisão do contador (PENDENTE).`,
      'Leve ao contador: se houver material a deduzir, é ele quem decide o valor e o documento que o comprova. Até lá a nota sai com o ISS sobre o valor cheio (nada se deduz sozinho).',
    )
  return avisos
}

function avisosDoCaminho({ provedor, municipioEmissorIbge }: CodigosDaNota, base: BaseMunicipal): AvisoDeCodigo[] {
  // Here the issuer's municipality matters, because the route belongs to whoever issues, wherever
  // the service takes place.
  const emissor = municipioNaBase(municipioEmissorIbge, base)
  // Warns only when the company uses the national route and the base marks its municipality as
  // going through an intermediary. A municipality absent from the base also leaves here.
  if (provedor !== 'nacional' || emissor?.caminho !== 'intermediario') return []
  const sistema = emissor.sistemaProprio ? ` (sistema próprio: ${emissor.sistemaProprio})` : ''
  return [
    {
      texto: `A base fiscal diz que ${emissor.nome} NÃO emite pelo Emissor Nacional${sistema} — pelo caminho direto a Sefin recusaria a nota (E0039).`,
      comoCorrigir: 'Em Configuração fiscal, troque o caminho desta empresa para "Intermediário (Focus)".',
      verificado: emissor.emissorVerificado,
    },
  ]
}

/** Nenhum destes impede a nota. */
export const conferirCodigosDaNota = (nota: CodigosDaNota, base = BASE_MUNICIPAL): AvisoDeCodigo[] => [
  ...avisosDoServico(nota.servico, base),
  ...avisosDoMunicipio(nota, base),
  ...avisosDoCaminho(nota, base),
]
