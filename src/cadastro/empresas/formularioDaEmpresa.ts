/*
 * Turns a stored company into text fields for editing, checks what was typed and builds the record
 * to save. abrirEmpresaParaEditar fills the form, with numbers as comma text and absent values as
 * empty strings; errosDaEmpresa reports entries that can't be read; empresaParaGravar reads the
 * same text back into numbers. The check has to run before the save, because on the way out an
 * unreadable number becomes undefined without any message. Both steps use lerPercentual and
 * lerFap, so they agree on what counts as a number.
 */
import { mascaraDeCep } from '@/data/texto/cep'
import { cnpjValido, conferirDocumento, limparDocumento } from '@/data/texto/documento'
import { comVirgula, decimal4 } from '@/data/texto/numeros'
import { type ErrosPorCampo, porCampo } from '@/data/ui/formulario/errosPorCampo'
import { mensagemDeDocumentoExistente } from '@/data/ui/pessoas/documentoExistente'
import type { Empresa, EncargosDigitados } from '../tipos'
import { conferirChavePixDaEmpresa } from './chavePixDaEmpresa'
import { NOMES_DOS_REGIMES, PERCENTUAIS_DOS_ENCARGOS } from './encargos'
import { fapNaFaixa } from './encargosPelaLei'
import { ENDERECO_VAZIO, enderecoEmLinha, enderecoPreenchido } from './endereco'
import type { FormularioComReceita } from './fichaNoFormulario'

/** Os percentuais que se digitam, com o nome que aparece ao lado do campo. */
export const PERCENTUAIS = {
  simplesPct: 'Alíquota efetiva do Simples',
  issPct: 'ISS',
  inssPatronalPct: 'INSS da empresa',
  fgtsPct: 'FGTS',
  provisao13Pct: 'Provisão do 13º',
  provisaoFeriasPct: 'Provisão das férias',
  retInssPct: 'INSS retido',
  retIssPct: 'ISS retido',
} as const

/**
 * Derived from the labels, so a new key in PERCENTUAIS also becomes a required form field and
 * enters the validation list; abrirEmpresaParaEditar then fails to compile until it fills that
 * field.
 */
export type CampoDePercentual = keyof typeof PERCENTUAIS

/**
 * Percentages and the FAP stay as the typed text, so a half-written or wrong entry can sit in the
 * form until it is checked.
 */
export interface FormularioDaEmpresa extends FormularioComReceita, Record<CampoDePercentual, string> {
  nomeFantasia: string
  emailContato: string
  logoDataUrl: string
  ativo: boolean
  chavePix: string
  pixCidade: string
  /**
   * The empty string stands for "not chosen yet"; empresaParaGravar turns it into undefined.
   */
  regimeTributario: NonNullable<Empresa['regimeTributario']> | ''
  anexoSimples: NonNullable<Empresa['anexoSimples']> | ''
  cnaePreponderante: string
  fap: string
}

/** De 0 a 100, com vírgula ou ponto; nulo quando o texto não é isso. */
export function lerPercentual(texto: string): number | null {
  // The value is handled in ten-thousandths: 6,54 is 65,400 here and comes out as 6.54. The limit
  // of 1,000,000 is exactly 100%, which is still accepted.
  const lido = decimal4(texto)
  return lido === null || lido > 1_000_000 ? null : lido / 10_000
}

/** O fator acidentário: de 0,5000 a 2,0000, com até quatro casas. */
export function lerFap(texto: string): number | null {
  // One digit before the separator and one to four after it: "1,05" gives 1.05, while "10" and
  // "1,00000" become NaN. The pattern runs first because Number alone would read an empty text as
  // 0.
  const fap = /^\d([.,]\d{1,4})?$/.test(texto.trim()) ? Number(texto.replace(',', '.')) : Number.NaN
  return fapNaFaixa(fap) ? fap : null
}

/**
 * Accepts a partial company, so a new record can open with the same code. A missing ativo counts
 * as active, since only an explicit false switches it off.
 */
export function abrirEmpresaParaEditar(empresa: Partial<Empresa>): FormularioDaEmpresa {
  // Without stored parts the form receives the ENDERECO_VAZIO object itself, not a copy, so edits
  // must replace end rather than change it in place.
  const { enderecoPartes: partes, encargos, retencoes } = empresa
  return {
    nome: empresa.nome ?? '',
    nomeFantasia: empresa.nomeFantasia ?? '',
    cnpj: empresa.cnpj ?? '',
    endereco: empresa.endereco ?? '',
    end: partes ? { ...ENDERECO_VAZIO, ...partes, cep: mascaraDeCep(partes.cep) } : ENDERECO_VAZIO,
    receita: empresa.receita ?? null,
    logoDataUrl: empresa.logoDataUrl ?? '',
    ativo: empresa.ativo !== false,
    telefone: empresa.telefone ?? '',
    emailContato: empresa.emailContato ?? '',
    chavePix: empresa.chavePix ?? '',
    pixCidade: empresa.pixCidade ?? '',
    regimeTributario: empresa.regimeTributario ?? '',
    anexoSimples: empresa.anexoSimples ?? '',
    cnaePreponderante: empresa.cnaePreponderante ?? '',
    fap: comVirgula(empresa.fap),
    simplesPct: comVirgula(empresa.simplesPct),
    issPct: comVirgula(empresa.issPct),
    inssPatronalPct: comVirgula(encargos?.inssPatronalPct),
    fgtsPct: comVirgula(encargos?.fgtsPct),
    provisao13Pct: comVirgula(encargos?.provisao13Pct),
    provisaoFeriasPct: comVirgula(encargos?.provisaoFeriasPct),
    retInssPct: comVirgula(retencoes?.inssPct),
    retIssPct: comVirgula(retencoes?.issPct),
  }
}

/**
 * Object.keys is typed as string[], hence the cast. The order is the one in which PERCENTUAIS is
 * declared.
 */
const CAMPOS = Object.keys(PERCENTUAIS) as CampoDePercentual[]

/** A alíquota do Simples só está na tela de quem é do Simples: escondida, não impede de salvar. */
const percentuaisAVista = ({ regimeTributario }: FormularioDaEmpresa): CampoDePercentual[] =>
  CAMPOS.filter(campo => campo !== 'simplesPct' || regimeTributario === 'simples')

export type ErrosDaEmpresa = ErrosPorCampo<keyof FormularioDaEmpresa>

/**
 * Builds one entry per rule, where a false or null text means the rule passed. The same field may
 * appear in more than one entry, as cnpj does for malformed, missing and already registered.
 */
export function errosDaEmpresa(
  form: FormularioDaEmpresa,
  empresas: readonly Empresa[],
  id: string | null,
): ErrosDaEmpresa {
  // Trimmed once for the three rules that use it. The malformed rule skips an empty value, so a
  // blank CNPJ gets only the request to fill it in and not a complaint about its digits.
  const cnpj = form.cnpj.trim()
  return porCampo<keyof FormularioDaEmpresa>([
    { campo: 'cnpj', texto: !!cnpj && !cnpjValido(cnpj) && `CNPJ: ${conferirDocumento(cnpj, 'PJ')}` },
    { campo: 'nome', texto: !form.nome.trim() && 'Informe a razão social.' },
    { campo: 'cnpj', texto: !cnpj && 'Informe o CNPJ.' },
    { campo: 'chavePix', texto: conferirChavePixDaEmpresa(form.chavePix, form) },
    { campo: 'cnpj', texto: mensagemDeDocumentoExistente('empresas', { cnpj }, empresas, id) },
    {
      campo: 'fap',
      texto:
        !!form.fap.trim() &&
        lerFap(form.fap) === null &&
        'FAP do ano: vai de 0,5000 a 2,0000, com até 4 casas (ex.: 1,0000).',
    },
    ...percentuaisAVista(form).map(campo => ({
      campo,
      texto:
        !!form[campo].trim() &&
        lerPercentual(form[campo]) === null &&
        `${PERCENTUAIS[campo]}: escreva um número de 0 a 100 (ex.: 6,54).`,
    })),
  ])
}

/**
 * Blank and unreadable text both give undefined. A typed 0 survives, because ?? replaces only null
 * and undefined.
 */
const digitado = (texto: string): number | undefined => (texto.trim() ? (lerPercentual(texto) ?? undefined) : undefined)

/** Só troca o endereço de uma linha por outro que diga pelo menos a rua e a cidade. */
function enderecoParaGravar({ end }: FormularioDaEmpresa, guardada: Empresa | null) {
  // The single line is rebuilt from the parts and then either replaces the stored line or is
  // dropped in favour of it.
  const emLinha = enderecoEmLinha(end)
  const completo = end.logradouro.trim() && end.municipio.trim()
  // The rebuilt line wins when street and city are filled, or when the stored company already had
  // parts. With only a district typed over an old one-line address, the old line stays.
  const endereco = completo || guardada?.enderecoPartes ? emLinha : (guardada?.endereco ?? '')
  // Parts are saved only beside the line they produce. If the old line was kept, they become
  // undefined, so the two forms of the address can't contradict each other.
  const comPartes = enderecoPreenchido(end) && endereco === emLinha
  return { endereco, enderecoPartes: comPartes ? { ...end, cep: end.cep.replace(/\D/g, '') } : undefined }
}

/**
 * Null when no charge was typed. Otherwise the object carries the typed charges and, if a regime
 * is known, its name from NOMES_DOS_REGIMES.
 */
function encargosParaGravar(form: FormularioDaEmpresa, regime: Empresa['regimeTributario']): EncargosDigitados | null {
  const digitados = PERCENTUAIS_DOS_ENCARGOS.flatMap(campo => {
    // Compared with undefined rather than tested for truth, so a charge of 0 is kept as a typed
    // value.
    const valor = digitado(form[campo])
    return valor === undefined ? [] : [[campo, valor] as const]
  })
  return digitados.length
    ? { ...(regime && { regime: NOMES_DOS_REGIMES[regime] }), ...Object.fromEntries(digitados) }
    : null
}

/**
 * Takes out the three keys this form owns and carries over the rest, which would otherwise be lost
 * on each save. Clearing a percentage thus removes its old value instead of letting it return from
 * the stored object.
 */
function retencoesParaGravar(form: FormularioDaEmpresa, guardadas: Empresa['retencoes']): Empresa['retencoes'] {
  const { inssPct: _i, issPct: _s, issRetido: _r, ...deOutrasTelas } = guardadas ?? {}
  const inssPct = digitado(form.retInssPct)
  const issPct = digitado(form.retIssPct)
  const retencoes = {
    ...deOutrasTelas,
    ...(inssPct !== undefined && { inssPct }),
    ...(issPct !== undefined && { issPct, issRetido: true }),
  }
  // An object without keys is saved as null, so "no retentions" has a single representation.
  return Object.keys(retencoes).length ? retencoes : null
}

/** Em branco no formulário, somem do cadastro; os outros campos vazios deixam o que estava. */
export const CAMPOS_QUE_SOMEM = ['enderecoPartes', 'receita', 'anexoSimples', 'cnaePreponderante', 'fap'] as const

/**
 * Pass null as guardada for a new company; the fallbacks to stored data then give nothing.
 */
export function empresaParaGravar(form: FormularioDaEmpresa, guardada: Empresa | null): Omit<Empresa, 'id'> {
  // A blank regime in the form leaves the stored one in force, so the annex and the charges are
  // judged by that one. With 'simples' stored and the form blank, a chosen annex is still saved;
  // under another regime it becomes undefined and, being in CAMPOS_QUE_SOMEM, leaves the record.
  const regime = form.regimeTributario || guardada?.regimeTributario
  return {
    nome: form.nome.trim(),
    nomeFantasia: form.nomeFantasia.trim(),
    cnpj: form.cnpj.trim(),
    ...enderecoParaGravar(form, guardada),
    // A consulta de um CNPJ não fica na empresa que depois passou a ter outro.
    receita: form.receita?.cnpj === limparDocumento(form.cnpj) ? form.receita : undefined,
    logoDataUrl: form.logoDataUrl,
    ativo: form.ativo,
    telefone: form.telefone.trim(),
    emailContato: form.emailContato.trim(),
    chavePix: form.chavePix.trim(),
    pixCidade: form.pixCidade.trim(),
    regimeTributario: form.regimeTributario || undefined,
    simplesPct: digitado(form.simplesPct),
    issPct: digitado(form.issPct),
    anexoSimples: regime === 'simples' ? form.anexoSimples || undefined : undefined,
    cnaePreponderante: form.cnaePreponderante.trim() || undefined,
    fap: lerFap(form.fap) ?? undefined,
    encargos: encargosParaGravar(form, regime),
    retencoes: retencoesParaGravar(form, guardada?.retencoes),
  }
}
