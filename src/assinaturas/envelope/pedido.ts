/*
 * Takes a submission from picked files and people to the request sent to the server. Along the way
 * it refuses unsuitable files, builds the signers that come from the user or the company, labels
 * the employee records to choose from and tells which channels can reach a person. People are held
 * as `PessoaDoEnvio` inside `RascunhoDoEnvelope`; `pedidoDoEnvelope` then converts the whole
 * draft, passing each person through `signatarioDoPedido`. That last step normalizes and leaves
 * out what does not apply, but reports no problems, so the checks have to be made before it.
 * Refusals come back as text or as a reason, not as exceptions.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { trabalhaSoPorDiaria } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import type { Lotacao } from '@/escalas/tipos'
import { recebeCartas } from '@/shell/entrada/enderecoInterno'
import type {
  AssinaturasConfig,
  CanalDoCodigo,
  CanalDoLink,
  CapacidadesDeEnvio,
  LembreteAutomatico,
  PedidoDeEnvelope,
  PessoaDoEnvio,
  SetorDeAssinatura,
  SignatarioDoPedido,
} from '../tipos'
import { maximoDeArquivosPorEnvio, ROTULOS_DOS_CANAIS, tamanhoMaximoPorArquivo } from './constantes'
import { celularNormalizado, cpfDeOnze, emailNormalizado } from './contatos'
import { ehDigital } from './metodos'
import { contaComoSignatario, nomeDe, SEM_NOME } from './situacao'

export type PrefixoDeId = 'd' | 'c' | 'p' | 'e' | 'esp' | 'lote' | 'carta'
export const novoIdLocal = (prefixo: PrefixoDeId): string => prefixo + novoId(12)

export const caminhoDoRascunho = (orgId: string, uid: string, documentoId: string): string =>
  `orgs/${orgId}/assinaturas/rascunhos/${uid}/${documentoId}.pdf`

const UM_MEGA = 1_048_576
const EDITAVEL = /\.(docx?|odt|rtf|pages)$/i
const TIPO_EDITAVEL = /word|opendocument\.text|rtf/i

export function problemaDoArquivo(
  { name, type = '', size }: { name: string; type?: string; size?: number },
  jaEscolhidos: number,
): string | null {
  // Tested before the general PDF check so that an editable document gets the advice on how to
  // convert it. Either the name or the type is enough.
  if (EDITAVEL.test(name) || TIPO_EDITAVEL.test(type))
    return `"${name}": por ora, só PDF — abra no Word (ou no Google Docs) e use "Salvar como PDF".`
  // A browser may not know a file's type, and only then does the extension decide: `contrato.pdf`
  // with an empty type passes, but with `image/png` it is refused.
  const semTipo = !type || type === 'application/octet-stream'
  if (type !== 'application/pdf' && !(semTipo && /\.pdf$/i.test(name)))
    return `"${name}" não é PDF. Por ora, só PDF — salve o documento como PDF e envie de novo.`
  // Written as a negated `>` so that a missing size is refused as well: `Number(undefined)` is
  // NaN, and `NaN <= 0` would be false.
  if (!(Number(size) > 0)) return `"${name}" está vazio.`
  if (Number(size) > tamanhoMaximoPorArquivo) {
    const tamanho = (Number(size) / UM_MEGA).toFixed(1).replace('.', ',')
    return `"${name}" tem ${tamanho} MB — o máximo é ${tamanhoMaximoPorArquivo / UM_MEGA} MB por arquivo.`
  }
  // `jaEscolhidos` does not count the file being checked, so reaching the maximum already refuses
  // one more.
  return jaEscolhidos >= maximoDeArquivosPorEnvio ? `No máximo ${maximoDeArquivosPorEnvio} arquivos por envio.` : null
}

/**
 * Each call draws a new id, so calling it twice for the same user yields two different people. An
 * address that can't be normalized becomes an empty string here, without an error;
 * `disponibilidade` is what later reports the lack of a valid e-mail.
 */
export const signatarioDaEmpresa = (
  { id: setorId, nome: setorNome }: Pick<SetorDeAssinatura, 'id' | 'nome'>,
  { uid, nome, email }: SetorDeAssinatura['responsaveis'][number],
  canalDoLink: CanalDoLink = 'painel',
  cargo = '',
): PessoaDoEnvio => ({
  id: novoIdLocal('e'),
  origem: 'empresa',
  funcionarioId: null,
  nome: nome.trim(),
  cpf: '',
  email: emailNormalizado(email) ?? '',
  celular: '',
  papel: 'aprovar',
  ordem: 1,
  canais: ['email'],
  fatores: [],
  canalDoLink,
  rubricarTodas: false,
  desligado: false,
  usuarioId: uid,
  setorId,
  setorNome,
  cargo: cargo.trim() || null,
})

const SEM_EMAIL_PROPRIO =
  'Seu usuário entra por nome de usuário e não tem e-mail — o código de confirmação precisa de um e-mail seu. Inclua você como "Pessoa de fora" com o seu e-mail ou celular.'

const semCartas = (endereco: string): string =>
  `O endereço com que você entra (${endereco}) não recebe cartas, e o código de confirmação precisa de chegar. Troque-o pelo seu em Usuários & Permissões, ou inclua você como "Pessoa de fora".`

/** Quem envia, entre os que assinam. O código só pode ir para o e-mail dele. */
export function signatarioEu(
  nome: string,
  email: string | null | undefined,
  entraPorNomeDeUsuario: boolean,
  { canaisPadrao }: Pick<AssinaturasConfig, 'canaisPadrao'>,
): PessoaDoEnvio | { erro: string } {
  const meu = emailNormalizado(email)
  if (!meu || entraPorNomeDeUsuario || !emailValido(meu)) return { erro: SEM_EMAIL_PROPRIO }
  // A well-formed address may still be one that receives no mail, hence a check apart from
  // `emailValido`, with a message that quotes the address.
  if (!recebeCartas(meu)) return { erro: semCartas(meu) }
  // Any other default channel is removed, because this person has no phone here. If nothing is
  // left, as with a default of only `sms`, the result falls back to `email`, so the list is never
  // empty.
  const canais = canaisPadrao.filter(canal => canal === 'email')
  return {
    id: novoIdLocal('p'),
    origem: 'eu',
    funcionarioId: null,
    nome: nome.trim(),
    cpf: '',
    email: meu,
    celular: '',
    papel: 'assinar',
    ordem: 1,
    canais: canais.length ? canais : ['email'],
    fatores: [],
    canalDoLink: 'link',
    rubricarTodas: false,
    desligado: false,
  }
}

export interface OpcoesDeFichas {
  opcoes: { id: string; desligado: boolean; rotulo: string }[]
  freelancersEscondidos: number
}

/** Quem trabalha por diária não recebe documento por aqui: di-lo o vínculo ou, sem ele escrito, a escala. */
export function separarFreelancers(
  fichas: readonly Funcionario[],
  escalas: readonly Lotacao[],
): { empregados: Funcionario[]; freelancers: number } {
  const daPessoa = agruparPor(escalas, ({ funcionarioId }) => funcionarioId)
  // Records without an id leave before the count. Of 5 records, one without id and two working by
  // the day, 4 remain, 2 are employees and `freelancers` is 4 - 2 = 2.
  const comId = fichas.filter(({ id }) => id)
  const empregados = comId.filter(ficha => !trabalhaSoPorDiaria(ficha, daPessoa.get(ficha.id) ?? []))
  return { empregados, freelancers: comId.length - empregados.length }
}

/**
 * The admission date is used only when there is no `matricula`; a record with neither gets no
 * suffix.
 */
const oQueDistingue = ({ matricula, admissao }: Funcionario): string =>
  (matricula && ` · matrícula ${matricula}`) || (admissao && ` · desde ${diaBr(admissao)}`) || ''

export function opcoesDeFichas(fichas: readonly Funcionario[], escalas: readonly Lotacao[], dia: Dia): OpcoesDeFichas {
  const { empregados, freelancers } = separarFreelancers(fichas, escalas)
  const rotulados = empregados.map(ficha => {
    const desligado = !estaAtivaEm(ficha, dia)
    const cargo = ficha.cargo?.trim()
    const rotulo = `${ficha.nome?.trim() || SEM_NOME}${cargo ? ` — ${cargo}` : ''}${desligado ? ' (desligado)' : ''}`
    return { ficha, desligado, rotulo }
  })
  // Groups by the whole label, not by the name alone: two people called Maria da Silva with
  // different jobs are already told apart and get no suffix. The lookup below uses the same
  // normalized key, so it finds at least the record itself.
  const iguais = agruparPor(rotulados, ({ rotulo }) => normalizarTexto(rotulo))
  const opcoes = rotulados.map(({ ficha, desligado, rotulo }) => {
    // Sem isto, o documento de uma Maria da Silva iria à outra.
    const temHomonimo = iguais.get(normalizarTexto(rotulo))!.length > 1
    return { id: ficha.id, desligado, rotulo: temHomonimo ? rotulo + oQueDistingue(ficha) : rotulo }
  })
  return {
    opcoes: opcoes.sort((a, b) => compararTexto(a.rotulo, b.rotulo)),
    freelancersEscondidos: freelancers,
  }
}

type ComContato = Partial<Pick<PessoaDoEnvio, 'origem' | 'email' | 'celular'>>

export interface Disponibilidade {
  disponivel: boolean
  motivo: string
}

const CONSULTANDO = 'consultando o que este ambiente consegue enviar…'
const semOContato = ({ origem }: ComContato, qual: string): Disponibilidade => ({
  disponivel: false,
  motivo: `sem ${qual} válido${origem === 'ficha' ? ' na ficha' : ''}`,
})

/**
 * The order of the checks chooses the reason shown: first the environment, then the person's
 * contact. Where `sms` is not offered, a missing phone is not mentioned, since correcting it would
 * not help.
 */
function disponibilidade(
  pessoa: ComContato,
  canal: CanalDoCodigo | CanalDoLink,
  doAmbiente: readonly { canal: string; disponivel: boolean; motivo?: string }[] | undefined,
  semMotivo: string,
): Disponibilidade {
  // No list means the answer has not arrived yet; an empty list is an answer, and makes the
  // channel unavailable.
  if (!doAmbiente) return { disponivel: false, motivo: CONSULTANDO }
  const achado = doAmbiente.find(item => item.canal === canal)
  if (!achado?.disponivel) return { disponivel: false, motivo: achado?.motivo || semMotivo }
  if (canal === 'email' && !emailValido(pessoa.email ?? '')) return semOContato(pessoa, 'e-mail')
  if ((canal === 'whatsapp' || canal === 'sms') && !celularNormalizado(pessoa.celular))
    return semOContato(pessoa, 'celular')
  // `painel` gets here without any contact check: it depends only on what the environment offers.
  return { disponivel: true, motivo: '' }
}

export const canalDoCodigoDisponivel = (
  pessoa: ComContato,
  canal: CanalDoCodigo,
  capacidades: CapacidadesDeEnvio | null | undefined,
): Disponibilidade =>
  disponibilidade(
    pessoa,
    canal,
    capacidades?.canais,
    `${ROTULOS_DOS_CANAIS[canal]} não está disponível neste ambiente.`,
  )

/**
 * `link` is available even while `capacidades` is still null, because it does not ask the
 * environment or need a contact.
 */
export const canalDoLinkDisponivel = (
  pessoa: ComContato,
  canal: CanalDoLink,
  capacidades: CapacidadesDeEnvio | null | undefined,
): Disponibilidade =>
  canal === 'link'
    ? { disponivel: true, motivo: '' }
    : disponibilidade(pessoa, canal, capacidades?.links, 'não está disponível neste ambiente')

/** O envio enquanto se monta: o que as telas guardam até o pedir ao servidor. */
export interface RascunhoDoEnvelope
  extends Pick<
    PedidoDeEnvelope,
    | 'titulo'
    | 'pasta'
    | 'modo'
    | 'ordem'
    | 'mensagem'
    | 'prazoDias'
    | 'lembreteACadaDias'
    | 'campos'
    | 'modeloId'
    | 'loteId'
  > {
  etiquetas: string[]
  tipoDocumento: 'contrato' | null
  /**
   * When present, it takes the place of `lembreteACadaDias`, which is then sent as 0, so the two
   * kinds of reminder don't go together.
   */
  lembrete?: LembreteAutomatico
  /**
   * A field's `documentoId` refers to this `id`; `caminho` is what goes to the server, as
   * `rascunhoCaminho`.
   */
  arquivos: { id: string; nome: string; caminho: string }[]
  pessoas: PessoaDoEnvio[]
}

const semRepetir = <T>(lista: readonly T[]): T[] => [...new Set(lista)]

export function signatarioDoPedido(
  pessoa: PessoaDoEnvio,
  { modo }: Pick<RascunhoDoEnvelope, 'modo'>,
): SignatarioDoPedido {
  // Decides much of what follows: someone who doesn't count as a signer goes with empty channels
  // and factors, and without annex request or methods, even if the screen still holds them.
  const conta = contaComoSignatario(pessoa)
  const cpf = cpfDeOnze(pessoa.cpf)
  // Methods are sent only if one of them is digital: `['codigo']` alone is left out, while
  // `['codigo', 'govbr']` goes whole.
  const digital = pessoa.metodos?.some(ehDigital)
  // Spreading a false or empty value adds nothing, so an optional key that doesn't apply is
  // absent, not null. A CPF that fails validation goes as null instead of as typed.
  return {
    id: pessoa.id,
    nome: pessoa.nome.trim(),
    cpf: cpf && cpfValido(cpf) ? cpf : null,
    email: pessoa.email.trim() || null,
    celular: celularNormalizado(pessoa.celular),
    papel: pessoa.papel,
    ordem: pessoa.ordem,
    canais: conta ? semRepetir(pessoa.canais) : [],
    fatores: conta ? semRepetir(pessoa.fatores) : [],
    canalDoLink: pessoa.canalDoLink,
    funcionarioId: pessoa.origem === 'ficha' ? pessoa.funcionarioId : null,
    rubricarTodas: conta && pessoa.rubricarTodas,
    ...(conta && pessoa.fatores.includes('anexo') && { anexoPedido: pessoa.anexoPedido?.trim() ?? '' }),
    ...(pessoa.contatoId && { contatoId: pessoa.contatoId }),
    ...(pessoa.usuarioId && {
      usuarioId: pessoa.usuarioId,
      setorId: pessoa.setorId ?? null,
      cargo: pessoa.cargo?.trim() || null,
    }),
    ...(conta && modo !== 'espelho' && digital && { metodos: [...pessoa.metodos!] }),
  }
}

export function pedidoDoEnvelope(estado: RascunhoDoEnvelope): PedidoDeEnvelope {
  const { arquivos, pessoas, lembrete, etiquetas, modeloId, loteId } = estado
  // Fields may outlive the person or file they were placed for. Both ids must still be in the
  // draft, so after removing one of two signers, that signer's fields are not sent.
  const pessoasDaqui = new Set(pessoas.map(({ id }) => id))
  const arquivosDaqui = new Set(arquivos.map(({ id }) => id))
  return {
    titulo: estado.titulo.trim(),
    pasta: estado.pasta.trim(),
    mensagem: estado.mensagem.trim(),
    modo: estado.modo,
    ordem: estado.ordem,
    prazoDias: Math.trunc(estado.prazoDias),
    lembreteACadaDias: lembrete ? 0 : Math.trunc(estado.lembreteACadaDias),
    ...(lembrete && {
      lembrete: { vezesPorDia: Math.trunc(lembrete.vezesPorDia), porDias: Math.trunc(lembrete.porDias) },
    }),
    ...(estado.modo === 'assinatura' && estado.tipoDocumento === 'contrato' && { tipoDocumento: 'contrato' }),
    documentos: arquivos.map(({ caminho, nome }) => ({ rascunhoCaminho: caminho, nome })),
    signatarios: pessoas.map(pessoa => signatarioDoPedido(pessoa, estado)),
    campos: estado.campos
      .filter(campo => pessoasDaqui.has(campo.signatarioId) && arquivosDaqui.has(campo.documentoId))
      .map(campo => ({ ...campo, rotulo: (campo.tipo === 'texto' && campo.rotulo?.trim()) || null })),
    origem: { tipo: 'avulso' },
    ...(etiquetas.length && { etiquetas: semRepetir(etiquetas) }),
    ...(modeloId && { modeloId }),
    ...(loteId && { loteId }),
  }
}

/** Quem assina pela empresa num envio para um colaborador só. */
export interface AssinanteDaEmpresa {
  nome: string
  email: string
  cargo: string
  setorId: string
  setorNome: string
  usuarioId: string
  /**
   * `avisosDaEmpresaNoEnvio` treats anything but `colaborador-primeiro` as the company signing
   * first.
   */
  ordem: 'empresa-primeiro' | 'colaborador-primeiro'
  funcionarioId?: string
}

interface EmpresaEPessoa {
  empresa: AssinanteDaEmpresa | null | undefined
  ficha: Pick<Funcionario, 'id' | 'email'>
  oProprio: string
  saida: string
  canalDoLink: CanalDoLink
}

/**
 * Gives at most one warning: being the same person on both sides comes before the problem with the
 * link.
 */
export function avisosDaEmpresaNoEnvio({ empresa, ficha, oProprio, saida, canalDoLink }: EmpresaEPessoa): string[] {
  if (!empresa) return []
  const email = emailNormalizado(empresa.email)
  // The record id catches the same person under two addresses, and the e-mail catches them when no
  // id was given. Without the `email &&` guard, two people lacking an e-mail could compare as
  // equal.
  if (empresa.funcionarioId === ficha.id || (email && email === emailNormalizado(ficha.email)))
    return [`${nomeDe(empresa)} é quem assina pela empresa e não assina ${oProprio} — ${saida}.`]
  if (empresa.ordem !== 'colaborador-primeiro' && canalDoLink === 'link')
    return [
      'Sem e-mail nem WhatsApp para o link: com a empresa assinando primeiro, ninguém estaria aqui para copiar o link. Corrija o contato da ficha ou envie com o colaborador primeiro.',
    ]
  return []
}
