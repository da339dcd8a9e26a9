/*
 * Draws from the company, service and invoice records what the Reinf events need: service type,
 * tax classification, gaps in the company's profile and the fiscal note behind an invoice. Codes
 * are looked up in tables of the Base, with an explicit choice tried before a deduction, and a
 * failed lookup gives a null code with the reason. The profile check reuses the classification
 * verdict as one of its requirements. Notes follow the same pattern, giving either the data or a
 * pending item that tells the user what to fix.
 */
import type { Empresa } from '@/cadastro/tipos'
import { valorDaBase } from '@/data/base/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso, ehMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { emailValido } from '@/data/texto/email'
import { inteiroPositivo } from '@/data/texto/numeros'
import { notaQueVale } from '@/faturamento/fatura/notaQueVale'
import { lerItemDaLc116 } from '@/faturamento/fiscal/municipios'
import { regimeDaEmpresa } from '@/faturamento/fiscal/regimeDaEmpresa'
import type { ServicoFiscal } from '@/faturamento/fiscal/tipos'
import type { Fatura, NotaFiscalServico } from '@/faturamento/tipos'
import { cortarTexto, temFormaDeCnpj } from '../montagem/campos'
import type { PendenciaDaReinf } from './tipos'

type PorChave = Readonly<Partial<Record<string, string>>>

export const TIPOS_DE_SERVICO_DA_REINF: PorChave = Object.freeze({
  limpeza: 'Limpeza, conservação ou zeladoria',
  vigilancia: 'Vigilância ou segurança',
  portaria: 'Portaria, recepção ou ascensorista',
  trabalho_temporario: 'Trabalho temporário (Lei 6.019/1974)',
})

export const CLASSIFICACOES_TRIBUTARIAS_DA_REINF: PorChave = Object.freeze({
  simples_previdenciaria_substituida: 'Simples Nacional — contribuição previdenciária dentro do DAS',
  simples_previdenciaria_nao_substituida: 'Simples Nacional — contribuição previdenciária fora do DAS (Anexo IV)',
  simples_substituida_e_nao_substituida: 'Simples Nacional — parte dentro e parte fora do DAS',
  mei: 'MEI',
  pj_em_geral: 'Pessoa jurídica em geral (Lucro Presumido ou Real)',
})

/**
 * `codigo` and `chave` are filled together or null together. `motivo` is set in both cases, so a
 * caller can show it without building its own message.
 */
export interface VeredictoDaReinf {
  codigo: string | null
  chave: string | null
  deOnde: 'servico' | 'item' | 'perfil' | 'regime' | 'nenhum'
  motivo: string
}

/**
 * Entries whose value is not text of the expected shape are left out, so a malformed code in the
 * Base acts as a missing key and does not reach an event. A classification written '1' fails the
 * two-digit form, for example.
 */
const codigosDe = (chave: string, forma: RegExp, baseLegal?: BaseParaCalculo): PorChave =>
  Object.fromEntries(
    Object.entries(valorDaBase(chave, baseLegal)).filter(
      (par): par is [string, string] => typeof par[1] === 'string' && forma.test(par[1]),
    ),
  )

export const codigosDaTabela06 = (baseLegal?: BaseParaCalculo) =>
  codigosDe('reinf.tabela06.tipo_servico', /^\d{9}$/, baseLegal)

export const codigosDaTabela08 = (baseLegal?: BaseParaCalculo) =>
  codigosDe('reinf.tabela08.classificacao_tributaria', /^\d{2}$/, baseLegal)

const semCodigo = (motivo: string): VeredictoDaReinf => ({ codigo: null, chave: null, deOnde: 'nenhum', motivo })

/**
 * Takes the tables first and returns the lookup. A miss gives null, so callers chain the next step
 * with `??`. Object.hasOwn keeps inherited names such as 'toString' from passing as keys.
 */
const naTabela =
  (codigos: PorChave, rotulos: PorChave) =>
  (chave: string | undefined, deOnde: VeredictoDaReinf['deOnde'], porque: string): VeredictoDaReinf | null =>
    chave && Object.hasOwn(codigos, chave)
      ? { codigo: codigos[chave]!, chave, deOnde, motivo: `${rotulos[chave] ?? chave} (${porque}).` }
      : null

const NBS_DO_MONITORAMENTO = '118023000'
/**
 * The only items that settle the type by themselves: '7.10' leads to 'limpeza', whose code is then
 * looked up in the Base. Any other item needs a type marked in the catalogue.
 */
const PELO_ITEM: PorChave = { '11.02': 'vigilancia', '7.10': 'limpeza' }

export const MONITORAMENTO_FICA_DE_FORA =
  'Monitoramento eletrônico não sofre a retenção de INSS (IN RFB 2.110/2022, art. 111, parágrafo único): não entra no R-2020.'

export function tipoDeServicoDaReinf(
  servico: ServicoFiscal | null,
  familia?: string,
  baseLegal?: BaseParaCalculo,
): VeredictoDaReinf {
  // Comes before the marked type, so a mark cannot bring monitoring into the R-2020. tipoDoServico
  // in montarEventosR2020.ts compares the reason with this same constant, so it must be returned
  // unchanged.
  if ([familia, servico?.id].includes('monitoramento') || soDigitos(servico?.nbs) === NBS_DO_MONITORAMENTO)
    return semCodigo(MONITORAMENTO_FICA_DE_FORA)
  const achar = naTabela(codigosDaTabela06(baseLegal), TIPOS_DE_SERVICO_DA_REINF)
  const nome = cortarTexto(servico?.nome) || '?'
  const marcado = cortarTexto(servico?.tipoServicoReinf)
  // A marked type that the table lacks ends the search; going on to the item would hide the bad
  // mark behind another code.
  if (marcado)
    return (
      achar(marcado, 'servico', 'marcado no catálogo de serviços') ??
      semCodigo(`O tipo "${marcado}" marcado no serviço "${nome}" não existe na Tabela 06 da Base.`)
    )
  // An item that cannot be parsed is kept as typed, so the message can quote it.
  const item = lerItemDaLc116(servico?.itemLc116) ?? cortarTexto(servico?.itemLc116)
  const sobreOItem = item
    ? `e o item ${item} da LC 116 não decide sozinho (só vigilância e limpeza saem pelo item)`
    : 'nem item da LC 116'
  return (
    achar(PELO_ITEM[item], 'item', `pelo item ${item} da LC 116`) ??
    semCodigo(`O serviço "${nome}" não tem o tipo de serviço da Reinf (Tabela 06), ${sobreOItem}.`)
  )
}

const PELO_REGIME: PorChave = { presumido: 'pj_em_geral', real: 'pj_em_geral', mei: 'mei' }
const PELO_ANEXO: PorChave = {
  IV: 'simples_previdenciaria_nao_substituida',
  'I-III': 'simples_previdenciaria_substituida',
}

export function classificacaoTributariaDaEmpresa(
  empresa: Empresa | null,
  baseLegal?: BaseParaCalculo,
): VeredictoDaReinf {
  const achar = naTabela(codigosDaTabela08(baseLegal), CLASSIFICACOES_TRIBUTARIAS_DA_REINF)
  const escolhida = cortarTexto(empresa?.reinf?.classTrib)
  // As with a marked service, a choice missing from the table gives no code and does not fall back
  // to the regime.
  if (escolhida)
    return (
      achar(escolhida, 'perfil', 'perfil da Reinf') ??
      semCodigo(
        `A classificação "${escolhida}" do perfil não existe na Tabela 08 da Base — escolha de novo no perfil da Reinf da empresa.`,
      )
    )
  const regime = regimeDaEmpresa(empresa)?.id ?? ''
  const doSimples = regime.startsWith('simples')
  // A Simples company is classified by its anexo and the others by the regime itself: anexo 'IV'
  // gives the key for contributions paid outside the DAS. A missing anexo finds no key and ends in
  // the message that asks for it.
  const chave = doSimples ? PELO_ANEXO[empresa?.anexoSimples ?? ''] : PELO_REGIME[regime]
  return (
    achar(chave, 'regime', 'pelo regime da empresa — confirme no perfil da Reinf') ??
    semCodigo(
      doSimples
        ? 'A empresa é do Simples, mas a ficha não diz o anexo (I a III ou IV) — sem ele não se sabe a classificação tributária. Preencha em Administração → Empresas, ou escolha no perfil da Reinf.'
        : 'A empresa não tem regime tributário na ficha — preencha em Administração → Empresas, ou escolha a classificação no perfil da Reinf.',
    )
  )
}

const NO_PERFIL = 'Configuração fiscal → empresa → "Perfil da EFD-Reinf".'
const COM_O_CONTADOR = `${NO_PERFIL} O contador sabe.`

/**
 * An eight-digit number without its area code gives null, and so does one with the country code in
 * front of area code and number.
 */
export const telefoneDaReinf = (texto: unknown): string | null => /^\d{10,11}$/.exec(soDigitos(texto))?.[0] ?? null

export function pendenciasDoPerfilDaReinf(empresa: Empresa | null, baseLegal?: BaseParaCalculo): PendenciaDaReinf[] {
  // A null company or a missing profile leaves these undefined, so they come out as pending items
  // instead of throwing.
  const { obrigadaEcd, optanteCprb, inicio, contato } = empresa?.reinf ?? {}
  const classificacao = classificacaoTributariaDaEmpresa(empresa, baseLegal)
  // A row is met when its first value is truthy. The two yes-or-no answers are tested by type
  // because `false` is a valid answer and only a missing one is pending.
  const exigencias: [cumprida: unknown, campo: string, texto: string, comoResolver?: string][] = [
    [
      temFormaDeCnpj(empresa?.cnpj),
      'cnpj',
      `A empresa "${cortarTexto(empresa?.nome) || '?'}" não tem CNPJ válido na ficha.`,
      'Corrija o CNPJ em Administração → Empresas.',
    ],
    [classificacao.codigo, 'classTrib', classificacao.motivo],
    [
      typeof obrigadaEcd === 'boolean',
      'indEscrituracao',
      'Falta dizer se a empresa é obrigada à ECD (escrituração contábil digital) — o R-1000 pede.',
      COM_O_CONTADOR,
    ],
    [
      typeof optanteCprb === 'boolean',
      'indDesoneracao',
      'Falta dizer se a empresa é optante da CPRB (desoneração da folha) — o R-1000 pede, e na CPRB a retenção de INSS nas notas usa outra alíquota.',
      COM_O_CONTADOR,
    ],
    [ehMes(inicio), 'iniValid', 'Falta o mês em que a empresa começa a escriturar a Reinf por este sistema.'],
    [
      cortarTexto(contato?.nome) && soDigitos(contato?.cpf).length === 11,
      'contato',
      'Falta o contato da Reinf (nome e CPF de quem responde pela escrituração).',
    ],
    [
      telefoneDaReinf(contato?.telefone) || emailValido(cortarTexto(contato?.email)),
      'contato',
      'Falta um telefone ou um e-mail do contato da Reinf.',
    ],
  ]
  // Rows without their own instruction take NO_PERFIL from the default value.
  return exigencias.flatMap(([cumprida, campo, texto, comoResolver = NO_PERFIL]) =>
    cumprida ? [] : { campo, texto, comoResolver },
  )
}

export interface NotaDaReinf {
  serie: string
  numero: string
  dataEmissao: Dia
  vlrBrutoCentavos: number
  origem: 'sistema' | 'externa'
  /** A quem saiu a nota emitida aqui; o cadastro do cliente pode ter mudado desde então. */
  tomador?: NotaFiscalServico['tomador']
}

/**
 * Exactly one side is filled, so testing either one tells the compiler about the other.
 */
type NotaOuProblema = { nota: NotaDaReinf; problema: null } | { nota: null; problema: PendenciaDaReinf }

function notaDoSistema(fatura: Fatura, notas: readonly NotaFiscalServico[]): NotaDaReinf | null {
  const nota = notas.find(notaQueVale)
  const numero = soDigitos(nota?.numeroNfse)
  // The issue time comes first and the authorisation only if that gives no day. The time zone
  // matters near midnight on the last day of a month, since this date decides the month in which
  // the note is declared.
  const dataEmissao = diaNoFuso(nota?.dhEmi) || diaNoFuso(nota?.autorizadaEm)
  // A note without a number or a date cannot be declared or matched later; null sends
  // notaFiscalParaReinf on to the data typed on the invoice.
  if (!nota || !numero || !dataEmissao) return null
  // A service value that is missing or zero gives way to the invoice's own value.
  const vlrBrutoCentavos = inteiroPositivo(nota.valores?.servicoCentavos) || inteiroPositivo(fatura.valorCentavos)
  return {
    serie: cortarTexto(nota.serie) || '0',
    numero,
    dataEmissao,
    vlrBrutoCentavos,
    origem: 'sistema',
    tomador: nota.tomador,
  }
}

function semNota(campo: string, texto: string): NotaOuProblema {
  const comoResolver =
    'Em Faturamento → Contas a receber, abra "Mais" na fatura → "Nota emitida fora do sistema" e informe o número, a série e a data de emissão da nota.'
  return { nota: null, problema: { campo, texto, comoResolver } }
}

/**
 * A valid note issued by the system wins over the fields typed on the invoice, even when both
 * exist. Those fields are checked only after it fails, number first and then date.
 */
export function notaFiscalParaReinf(fatura: Fatura, notas: readonly NotaFiscalServico[] = []): NotaOuProblema {
  const nota = notaDoSistema(fatura, notas)
  if (nota) return { nota, problema: null }
  const numero = cortarTexto(fatura.numeroNotaFiscal)
  const dataEmissao = cortarTexto(fatura.dataNotaFiscal)
  if (!numero)
    return semNota(
      'nfs.numDocto',
      'A fatura não tem nota fiscal: nem emitida pelo sistema, nem informada (nota emitida fora).',
    )
  if (!ehDiaIso(dataEmissao))
    return semNota(
      'nfs.dtEmissaoNF',
      `A nota nº ${numero} foi emitida fora do sistema e não tem a DATA DE EMISSÃO — é ela que diz em que mês a nota entra na Reinf.`,
    )
  // A blank series becomes '0', as it does for the system's own notes.
  const serie = cortarTexto(fatura.serieNotaFiscal) || '0'
  const vlrBrutoCentavos = inteiroPositivo(fatura.valorCentavos)
  return { nota: { serie, numero, dataEmissao, vlrBrutoCentavos, origem: 'externa' }, problema: null }
}
