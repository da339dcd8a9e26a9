/*
 * Converts a lead into the state of its form and back, and works out what stops that form from
 * being saved. `formularioDoLead` fills absent fields with empty text, 0 or an empty list, and
 * `leadDoFormulario` turns those blanks into undefined again. `errosDoLead` gathers the checks on
 * the document, e-mails, next action and duplicates, comparing with the last saved form so that
 * what was already there isn't questioned again.
 */
import type { ContatoDaOportunidade, Oportunidade, ProximaAcao } from '@/cadastro/clientes/lead/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { type Duplicata, documentoComparavel, lerDocumento, nomeComparavel } from '../duplicatas'
import { contatoPrincipal, contatosDoLead, limparContatos } from './contatos'

export interface FormularioDoLead {
  nome: string
  cnpj: string
  segmento: string
  cidade: string
  uf: string
  origem: string
  responsavel: string
  responsavelUid: string
  contatos: ContatoDaOportunidade[]
  servicos: string[]
  /**
   * Kept as typed text, like `probabilidade`; it becomes a number only in `leadDoFormulario`.
   */
  postos: string
  escala: string
  /**
   * In cents, with 0 standing for no value.
   */
  valorEstimado: number
  previsao: Dia
  probabilidade: string
  fornecedor: string
  vencimento: Dia
  valorAtual: number
}

/**
 * Only undefined becomes blank: a stored 0 shows as '0' and survives the trip back through
 * `seNumero`.
 */
const numeroEmTexto = (numero: number | undefined) => (numero === undefined ? '' : String(numero))

/** Um lead novo é de quem o cadastra. */
export function formularioDoLead(lead: Oportunidade | null, quem: { nome: string; uid: string }): FormularioDoLead {
  // A saved lead without an owner opens with that field blank, so saving it doesn't hand it to
  // whoever opened it.
  return {
    nome: lead?.nome ?? '',
    cnpj: lead?.cnpj ?? '',
    segmento: lead?.segmento ?? '',
    cidade: lead?.cidade ?? '',
    uf: lead?.uf ?? '',
    origem: lead?.origem ?? '',
    responsavel: (lead ? lead.responsavel : quem.nome) ?? '',
    responsavelUid: (lead ? lead.responsavelUid : quem.uid) ?? '',
    contatos: lead ? contatosDoLead(lead) : [],
    servicos: lead?.servicos ?? [],
    postos: numeroEmTexto(lead?.postosEstimados),
    escala: lead?.escalaDesejada ?? '',
    valorEstimado: lead?.valorEstimadoCentavos ?? 0,
    previsao: lead?.previsaoFechamento ?? '',
    probabilidade: numeroEmTexto(lead?.probabilidadePct),
    fornecedor: lead?.fornecedorAtual ?? '',
    vencimento: lead?.vencimentoContratoAtual ?? '',
    valorAtual: lead?.valorAtualContratoCentavos ?? 0,
  }
}

const seEscrito = (texto: string) => texto.trim() || undefined
/**
 * Accepts digits only, with spaces around them: ' 12 ' gives 12 and '0' gives 0, while '12a', '-3'
 * and '1,5' give undefined.
 */
const seNumero = (texto: string) => (/^\d+$/.test(texto.trim()) ? Number(texto) : undefined)
const sePositivo = (centavos: number) => (centavos > 0 ? centavos : undefined)

/**
 * Each key is required though its value may be undefined, so forgetting a field in
 * `leadDoFormulario` fails to compile, and a cleared one arrives as an explicit undefined. The
 * name alone can't be undefined.
 */
type CamposDoFormulario = {
  [Campo in
    | 'cnpj'
    | 'segmento'
    | 'cidade'
    | 'uf'
    | 'origem'
    | 'responsavel'
    | 'responsavelUid'
    | 'contatos'
    | 'contato'
    | 'telefone'
    | 'servicos'
    | 'postosEstimados'
    | 'escalaDesejada'
    | 'valorEstimadoCentavos'
    | 'previsaoFechamento'
    | 'probabilidadePct'
    | 'fornecedorAtual'
    | 'vencimentoContratoAtual'
    | 'valorAtualContratoCentavos']: Oportunidade[Campo] | undefined
} & Pick<Oportunidade, 'nome'>

/** Os campos do formulário como o lead os guarda; o que ficou vazio vem indefinido, e sai do lead. */
export function leadDoFormulario(form: FormularioDoLead): CamposDoFormulario {
  // Cleaned before the main contact is chosen; otherwise a contact about to be dropped could end
  // up in `contato` and `telefone`, which repeat the main one's data.
  const contatos = limparContatos(form.contatos)
  const principal = contatoPrincipal(contatos)
  // The owner's uid depends on the owner's name: once the name is blank, the uid left in the form
  // is dropped too, so no account stays tied to a lead without an owner.
  return {
    nome: form.nome.trim(),
    cnpj: seEscrito(lerDocumento(form.cnpj)),
    segmento: seEscrito(form.segmento),
    cidade: seEscrito(form.cidade),
    uf: seEscrito(form.uf),
    origem: seEscrito(form.origem),
    responsavel: seEscrito(form.responsavel),
    responsavelUid: form.responsavel.trim() ? seEscrito(form.responsavelUid) : undefined,
    contatos: contatos.length ? contatos : undefined,
    contato: seEscrito(principal?.nome ?? ''),
    telefone: principal?.telefone,
    servicos: form.servicos.length ? form.servicos : undefined,
    postosEstimados: seNumero(form.postos),
    escalaDesejada: seEscrito(form.escala),
    valorEstimadoCentavos: sePositivo(form.valorEstimado),
    previsaoFechamento: seEscrito(form.previsao),
    probabilidadePct: seNumero(form.probabilidade),
    fornecedorAtual: seEscrito(form.fornecedor),
    vencimentoContratoAtual: seEscrito(form.vencimento),
    valorAtualContratoCentavos: sePositivo(form.valorAtual),
  }
}

/**
 * A blank e-mail is fine, as the field is optional.
 */
export const erroDoEmail = ({ email }: Pick<ContatoDaOportunidade, 'email'>): string | false =>
  !!email?.trim() && !emailValido(email) && 'Confira o e-mail: falta o @ ou o domínio.'

const TAMANHO_DO_CNPJ = 14

/** O que há de errado com o documento; nada para um vazio, que é opcional, e para um CPF. */
export function conferirCnpjDoLead(texto: string): string | null {
  const limpo = limparDocumento(texto)
  // A readable document ends the check here even with other text around it, as in '529.982.247-25
  // (João)'.
  if (!limpo || lerDocumento(texto)) return null
  // Letters alone aren't the problem, since '12.ABC.345/01DE-35' is accepted above; this catches
  // text without a single digit, such as 'abc'.
  if (!/\d/.test(limpo)) return 'Digite só os números do CNPJ.'
  // Comes before the count, or '52998224724' would be told that 3 numbers are missing from a CNPJ.
  // A valid CPF has already returned above.
  if (/^\d{11}$/.test(limpo)) return 'CPF inválido: confira a digitação.'
  const faltam = TAMANHO_DO_CNPJ - limpo.length
  if (faltam > 0) return `Faltam ${pluralizar(faltam, 'número', 'números')} do CNPJ (são 14).`
  if (faltam < 0) return `O CNPJ tem 14 números; aqui há ${limpo.length}.`
  // Reached only with exactly 14 characters, once the length can no longer be the cause.
  return 'CNPJ inválido: os dois últimos números não conferem. Confira a digitação.'
}

export type AcaoEmEdicao = Partial<ProximaAcao>

/** Sem texto nem dia, não há ação nenhuma a conferir. */
export function errosDaAcao({ texto = '', data = '' }: AcaoEmEdicao, hoje: Dia) {
  // A type or an hour alone doesn't count as an action, so choosing only those raises no error.
  const vazia = !texto.trim() && !data
  const semDia = !vazia && !ehDiaIso(data) && 'escolha o dia'
  // ISO days sort as text in calendar order, so '2027-03-09' < '2027-03-10' is enough to find a
  // past day. Today is accepted, and a malformed day gets the first message before the comparison.
  return {
    data: semDia || (data !== '' && data < hoje && 'o dia já passou'),
    texto: !vazia && !texto.trim() && 'escreva o que fazer',
  }
}

export interface DuplicatasNaTela {
  leadComMesmoDoc?: Duplicata
  clienteComMesmoDoc?: Duplicata
  mesmoNome?: Duplicata
}

/**
 * Takes the first match of each kind. `errosDoLead` blocks on the lead with the same document and
 * asks about the name, but doesn't look at `clienteComMesmoDoc`.
 */
export const separarDuplicatas = (duplicatas: readonly Duplicata[]): DuplicatasNaTela => ({
  leadComMesmoDoc: duplicatas.find(({ tipo, motivo }) => tipo === 'lead' && motivo === 'cnpj'),
  clienteComMesmoDoc: duplicatas.find(({ tipo, motivo }) => tipo === 'cliente' && motivo === 'cnpj'),
  mesmoNome: duplicatas.find(({ motivo }) => motivo === 'nome'),
})

interface AConferir {
  form: FormularioDoLead
  /** Como estava no último salvamento; nulo num lead novo. */
  salvo: FormularioDoLead | null
  acao: AcaoEmEdicao
  hoje: Dia
  duplicatas: DuplicatasNaTela
  /**
   * The name the user chose to keep despite a duplicate; changing the form to another name brings
   * the question back.
   */
  nomeAceito: string
}

export type CampoDoLead =
  'nome' | 'cnpj' | 'emails' | 'probabilidade' | 'acaoTexto' | 'acaoData' | 'mesmoCnpj' | 'mesmoNome'

/**
 * 'escolha o dia' becomes 'Próxima ação: escolha o dia.', so the message makes sense away from its
 * field; false passes through.
 */
const comMaiuscula = (problema: string | false) => problema && `Próxima ação: ${problema}.`

export function errosDoLead(aConferir: AConferir): ErrosPorCampo<CampoDoLead> {
  const { form, salvo, acao, hoje, duplicatas, nomeAceito } = aConferir
  const { leadComMesmoDoc, mesmoNome } = duplicatas
  // The next action is checked only while the lead is new; for a saved one both messages are false
  // whatever the draft holds.
  const daAcao = salvo ? { texto: false as const, data: false as const } : errosDaAcao(acao, hoje)
  // Compares the comparable forms rather than the typed text. A saved lead that already shares its
  // document with another can still be edited while the document stays the same.
  const mudouDocumento = !salvo || documentoComparavel(form.cnpj) !== documentoComparavel(salvo.cnpj)
  const nome = nomeComparavel(form.nome)
  // Asks only if the name differs both from the saved one and from the accepted one. With 'Acácia'
  // accepted, 'acácia' isn't asked about again.
  const perguntaPeloNome = (!salvo || nome !== nomeComparavel(salvo.nome)) && nome !== nomeComparavel(nomeAceito)
  const quem = mesmoNome?.tipo === 'cliente' ? 'um cliente' : 'um lead'
  // A falsy value means the field is fine. Of several bad e-mails only the first is reported. A
  // chance such as '12a' becomes NaN, which isn't above 100, so it passes here and `seNumero`
  // leaves it out of the lead.
  return {
    nome: !form.nome.trim() && 'Informe o nome da empresa.',
    cnpj: conferirCnpjDoLead(form.cnpj),
    emails: form.contatos.map(erroDoEmail).find(Boolean),
    probabilidade: Number(form.probabilidade) > 100 && 'A chance de fechar vai de 0 a 100%.',
    acaoTexto: comMaiuscula(daAcao.texto),
    acaoData: comMaiuscula(daAcao.data),
    mesmoCnpj:
      mudouDocumento && !!leadComMesmoDoc && 'Este CNPJ já está em outro lead. Abra esse lead ou corrija o CNPJ.',
    mesmoNome:
      perguntaPeloNome &&
      !!mesmoNome &&
      `Já existe ${quem} com este nome. Confira acima ou use "${salvo ? 'Gravar' : 'Criar'} mesmo assim".`,
  }
}
