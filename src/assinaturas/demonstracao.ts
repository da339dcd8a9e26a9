/*
 * Builds the demonstration data for electronic signatures, with every date counted back from the
 * given day. Each entry of the two timelines pairs an age in days with an outcome; its position in
 * the joined list picks the kind of document, the people and the hour, so the same day and the
 * same employees give the same cases. A case goes through its signers, then their answers, then
 * the envelope fields, and those in the bin also get an exclusion record. Settings, labels,
 * folders, contacts and one legal hold are added at the end. Fixed ids tie the tables together, so
 * renaming one means changing it wherever it is cited.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { celularDaFicha } from '@/comunicacao/conversas/telefone'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { type CasoDeExemplo, depoisDe, documentosDoCaso, naHoraDoDia } from './demonstracao/documento'
import { modelosDeExemplo } from './demonstracao/modelos'
import { celularNormalizado, emailNormalizado } from './envelope/contatos'
import { DIAS_NA_LIXEIRA, fimDoPrazoDeGuarda, PRAZOS_DE_GUARDA_PADRAO } from './envelope/guarda'
import type {
  ContatoDeAssinatura,
  DocumentoDoCofre,
  EtiquetaDeAssinatura,
  GrupoDeContatos,
  GuardaDaPessoa,
  ModoDoEnvelope,
  PastaDeAssinaturas,
  RegistroDeExclusao,
  RespostaDoSignatario,
  SetorDeAssinatura,
  Signatario,
} from './tipos'

/**
 * The "example" ending is reserved for documentation, so these addresses belong to nobody.
 */
const emailDe = (como: keyof typeof QUEM_ENTRA) => `${como}@demonstracao.example`
const responsavel = (como: 'admin' | 'rh' | 'financeiro' | 'operacoes') => ({
  uid: QUEM_ENTRA[como].uid,
  nome: QUEM_ENTRA[como].nome,
  email: emailDe(como),
})

/**
 * Order matters: `daEmpresa` picks between the first two sectors and takes the first person in
 * charge of each, so both need at least one.
 */
export const SETORES_DE_EXEMPLO: readonly SetorDeAssinatura[] = [
  { id: 'diretoria', nome: 'Diretoria', responsaveis: [responsavel('admin')] },
  { id: 'dp', nome: 'Departamento Pessoal', responsaveis: [responsavel('rh'), responsavel('admin')] },
  { id: 'financeiro', nome: 'Financeiro', responsaveis: [responsavel('financeiro')] },
  { id: 'operacoes', nome: 'Operações', responsaveis: [responsavel('operacoes')] },
]

/**
 * `PAPEIS` cites these ids, and `casoDe` adds "etiqueta-urgente" to the documents whose sending
 * failed.
 */
const ETIQUETAS: readonly EtiquetaDeAssinatura[] = [
  { id: 'etiqueta-admissao', nome: 'Admissão', cor: 'verde' },
  { id: 'etiqueta-epi', nome: 'EPI', cor: 'laranja' },
  { id: 'etiqueta-urgente', nome: 'Urgente', cor: 'vermelho' },
  { id: 'etiqueta-fornecedor', nome: 'Fornecedor', cor: 'roxo' },
]

/**
 * The id comes from the position: "Termos/EPI" is "pasta-2". Inserting a folder in the middle
 * renumbers those after it.
 */
const PASTAS: readonly PastaDeAssinaturas[] = ['Contratos', 'Termos/EPI', 'Políticas', 'Fornecedores'].map(
  (caminho, i) => ({
    id: `pasta-${i + 1}`,
    caminho,
  }),
)

const GRUPOS: readonly GrupoDeContatos[] = [
  { id: 'grupo-sindicos', nome: 'Síndicos' },
  { id: 'grupo-fornecedores', nome: 'Fornecedores' },
]

/**
 * The number makes both the id and the e-mail, so it must not repeat. With no phone or CPF, e-mail
 * is the only way to reach these people.
 */
const contato = (numero: number, nome: string, empresa: string, cargo: string, grupo: string): ContatoDeAssinatura => ({
  id: `contato-${numero}`,
  nome,
  empresa,
  cargo,
  email: `contato${numero}@parceiros.example`,
  celular: null,
  cpf: null,
  observacao: null,
  grupos: [grupo],
})

const CONTATOS: readonly ContatoDeAssinatura[] = [
  contato(1, 'Márcio Valadares', 'Condomínio Solar do Porto', 'Síndico', 'grupo-sindicos'),
  contato(2, 'Teresa Guimarães', 'Condomínio Jardim das Águas', 'Síndica', 'grupo-sindicos'),
  contato(3, 'Rogério Pacheco', 'Uniformes Pacheco', 'Sócio', 'grupo-fornecedores'),
  contato(4, 'Lídia Esteves', 'Treina Bem Cursos', 'Diretora', 'grupo-fornecedores'),
  contato(5, 'Paulo Cordeiro', 'Cordeiro Contabilidade', 'Contador', 'grupo-fornecedores'),
]

const DO_COFRE: readonly DocumentoDoCofre[] = [
  { id: 'cofre-1', nome: 'Apólice do seguro de vida em grupo', url: 'https://seguros.example/apolice' },
  { id: 'cofre-2', nome: 'Alvará de funcionamento', url: '' },
  { id: 'cofre-3', nome: 'Manual do vigilante', url: 'https://arquivos.example/manual.pdf' },
]

/**
 * The mould of a document: `casoDe` fills it with people, dates and an outcome.
 */
interface Papel {
  titulo: string
  arquivo: string
  pasta: string
  /**
   * Also decides which answer counts as a yes, through `RESPOSTA`.
   */
  modo: ModoDoEnvelope
  tipoDocumento?: 'contrato'
  etiquetas?: string[]
  /** Quem assina pela empresa, antes ou depois dos outros. */
  empresa?: 'antes' | 'depois'
  /** Quantos colaboradores; sem nenhum, é de um contato da agenda. */
  colaboradores: number
}

/**
 * Chosen by position modulo the length of this list, so adding or moving an entry changes the kind
 * of nearly all the example documents. Both "lixeira" entries of `RECENTES`, at positions 10 and
 * 15, fall on the first one, an employment contract, which matches the "contratos" category that
 * `naLixeira` writes.
 */
const PAPEIS: readonly Papel[] = [
  {
    titulo: 'Contrato de trabalho',
    arquivo: 'contrato-de-trabalho.pdf',
    pasta: 'Contratos',
    modo: 'assinatura',
    tipoDocumento: 'contrato',
    etiquetas: ['etiqueta-admissao'],
    empresa: 'antes',
    colaboradores: 1,
  },
  {
    titulo: 'Termo de entrega de EPI',
    arquivo: 'termo-de-epi.pdf',
    pasta: 'Termos/EPI',
    modo: 'assinatura',
    etiquetas: ['etiqueta-epi'],
    colaboradores: 1,
  },
  {
    titulo: 'Política de uso de imagem',
    arquivo: 'uso-de-imagem.pdf',
    pasta: 'Políticas',
    modo: 'ciencia',
    colaboradores: 3,
  },
  {
    titulo: 'Contrato de fornecimento',
    arquivo: 'fornecimento.pdf',
    pasta: 'Fornecedores',
    modo: 'assinatura',
    tipoDocumento: 'contrato',
    etiquetas: ['etiqueta-fornecedor'],
    empresa: 'depois',
    colaboradores: 0,
  },
  {
    titulo: 'Acordo de banco de horas',
    arquivo: 'banco-de-horas.pdf',
    pasta: 'Contratos',
    modo: 'assinatura',
    empresa: 'depois',
    colaboradores: 1,
  },
]

/** O que aconteceu com o documento; nos recentes, tudo o que a lista e o painel têm de mostrar. */
type Desfecho =
  | 'concluido'
  | 'recusado'
  | 'cancelado'
  | 'expirado'
  | 'ninguem'
  | 'metade'
  | 'falhou'
  | 'selando'
  | 'arquivado'
  | 'lixeira'

/** [há quantos dias, o que houve], do mais novo ao mais antigo. */
const RECENTES: readonly (readonly [dias: number, desfecho: Desfecho])[] = [
  [1, 'ninguem'],
  [1, 'metade'],
  [2, 'falhou'],
  [2, 'selando'],
  [3, 'concluido'],
  [4, 'metade'],
  [5, 'recusado'],
  [6, 'ninguem'],
  [8, 'concluido'],
  [9, 'metade'],
  [11, 'lixeira'],
  [13, 'ninguem'],
  [14, 'metade'],
  [16, 'cancelado'],
  [18, 'expirado'],
  [20, 'lixeira'],
]

/**
 * Ages run from 24 days (i = 0) to 351 (i = 43), older than all of `RECENTES`.
 */
const ANTIGOS = Array.from({ length: 44 }, (_, i): readonly [number, Desfecho] => {
  // The tests run in order and the first match wins: i = 15 fits both the refused and the expired
  // pattern, and comes out as "recusado".
  const desfecho = i % 11 === 4 ? 'recusado' : i % 9 === 6 ? 'expirado' : i % 13 === 8 ? 'cancelado' : 'concluido'
  // Only a concluded document can become archived: i = 7 does, while i = 15, also 7 modulo 8,
  // stays refused.
  return [24 + Math.round(i * 7.6), desfecho === 'concluido' && i % 8 === 7 ? 'arquivado' : desfecho]
})

/**
 * The type asks for an answer for each mode, so a new mode does not compile until it has one here.
 */
const RESPOSTA: Readonly<Record<ModoDoEnvelope, RespostaDoSignatario>> = {
  assinatura: 'assinou',
  ciencia: 'ciente',
  espelho: 'concordo',
}

/**
 * Spread first in each signer, so that what comes after it can replace these defaults, as
 * `doColaborador` does with the phone, the factors and the employee id.
 */
const COMUM = { celular: null, fatores: [], rubricarTodas: false, funcionarioId: null } satisfies Partial<Signatario>

const doColaborador = (ficha: Funcionario, ordem: number): Signatario => {
  // An invalid CPF becomes null, and the signer then has no "cpf" factor: nobody is asked to
  // confirm a number the record lacks.
  const cpf = cpfValido(ficha.cpf) ? soDigitos(ficha.cpf) : null
  return {
    ...COMUM,
    id: `p${ordem}`,
    nome: ficha.nome,
    cpf,
    email: emailNormalizado(ficha.email),
    celular: celularNormalizado(celularDaFicha(ficha)),
    papel: 'assinar',
    ordem,
    canais: ['email'],
    fatores: cpf ? ['cpf'] : [],
    canalDoLink: 'email',
    funcionarioId: ficha.id,
  }
}

const doContato = ({ id, nome, email }: ContatoDeAssinatura, ordem: number): Signatario => ({
  ...COMUM,
  id: `p${ordem}`,
  nome,
  cpf: null,
  email,
  papel: 'assinar',
  ordem,
  canais: ['email'],
  canalDoLink: 'email',
  contatoId: id,
})

/**
 * The company's signer approves instead of signing and gets the link in the panel, not by e-mail.
 * That is why a failed sending does not mark this person, and why `casoDe` can find the main
 * signer by the "assinar" role.
 */
const daEmpresa = (i: number, ordem: number): Signatario => {
  // Even positions go to "diretoria", odd ones to "dp".
  const setor = SETORES_DE_EXEMPLO[i % 2]!
  const [{ uid, nome, email }] = setor.responsaveis as [SetorDeAssinatura['responsaveis'][number]]
  return {
    ...COMUM,
    id: 'e1',
    nome,
    cpf: null,
    email,
    papel: 'aprovar',
    ordem,
    canais: ['email'],
    canalDoLink: 'painel',
    usuarioId: uid,
    setorId: setor.id,
    cargo: setor.id === 'diretoria' ? 'Diretora' : null,
  }
}

function pessoasDo({ empresa, colaboradores }: Papel, fichas: readonly Funcionario[], i: number): Signatario[] {
  // Steps three records per document and wraps around: with 10 employees, i = 7 and three people
  // take records 1, 2 and 3. The list must not be empty, since a remainder by zero finds no
  // record.
  const deFora = Array.from({ length: colaboradores }, (_, n) =>
    doColaborador(fichas[(i * 3 + n) % fichas.length]!, n + 1),
  )
  // No employees means an outside document, signed by a single contact.
  const outros = deFora.length ? deFora : [doContato(CONTATOS[i % CONTATOS.length]!, 1)]
  if (!empresa) return outros
  // Array order and `ordem` must agree, because `comRespostas` counts answers by array position.
  // When the company goes first, the others move up one: the employee of an employment contract
  // becomes number 2.
  return empresa === 'antes'
    ? [daEmpresa(i, 1), ...outros.map(pessoa => ({ ...pessoa, ordem: pessoa.ordem + 1 }))]
    : [...outros, daEmpresa(i, outros.length + 1)]
}

/** Quantos, na ordem, já responderam. */
const RESPONDERAM: Readonly<Record<Desfecho, (pessoas: number) => number>> = {
  concluido: n => n,
  selando: n => n,
  arquivado: n => n,
  lixeira: n => n,
  // Everyone has answered here too, but `comRespostas` turns the last answer into a refusal.
  recusado: n => n,
  // Rounds down: one of two, one of three, and nobody when there is a single signer.
  metade: n => Math.floor(n / 2),
  cancelado: () => 0,
  // Only the last one is missing; with a single signer, nobody answered.
  expirado: n => n - 1,
  ninguem: () => 0,
  falhou: () => 0,
}

function comRespostas(
  pessoas: readonly Signatario[],
  desfecho: Desfecho,
  modo: ModoDoEnvelope,
  criadoEm: string,
): Signatario[] {
  const quantos = RESPONDERAM[desfecho](pessoas.length)
  return pessoas.map((pessoa, i): Signatario => {
    if (i >= quantos) {
      // Everyone reached by e-mail gets the error; whoever uses the panel stays simply unanswered.
      const falhou = desfecho === 'falhou' && pessoa.canalDoLink === 'email'
      return falhou ? { ...pessoa, erroNoEnvio: 'O servidor de e-mail recusou a mensagem.' } : pessoa
    }
    // In minutes: the first answer comes an hour and a half after creation, and each of the next
    // ones four hours later.
    const respondeuEm = depoisDe(criadoEm, 90 + i * 240)
    // The refusal is the last answer given, so those before it keep their normal one.
    const recusa = desfecho === 'recusado' && i === quantos - 1
    return recusa
      ? { ...pessoa, resposta: 'recusou', respondeuEm, motivo: 'Os dados estão errados: o meu cargo mudou em março.' }
      : { ...pessoa, resposta: RESPOSTA[modo], respondeuEm }
  })
}

function casoDe(i: number, [dias, desfecho]: readonly [number, Desfecho], fichas: readonly Funcionario[], hoje: Dia) {
  const papel = PAPEIS[i % PAPEIS.length]!
  const { titulo, arquivo, pasta, modo, tipoDocumento, etiquetas = [], empresa } = papel
  // Spreads creation between 9h and 13h: i = 9 gives 13:03.
  const criadoEm = naHoraDoDia(somarDias(hoje, -dias), 9 + (i % 5), (i * 7) % 60)
  const signatarios = comRespostas(pessoasDo(papel, fichas, i), desfecho, modo, criadoEm)
  // Contacts and company signers have no employee id, so they match no record and add no company.
  const deles = signatarios.flatMap(
    ({ funcionarioId }) => fichas.find(({ id }) => id === funcionarioId)?.empresaId ?? [],
  )
  // Skips the company, even when it comes first, so the title carries the name of the employee or
  // contact.
  const principal = signatarios.find(({ papel }) => papel === 'assinar')!
  const amanha = depoisDe(criadoEm, 24 * 60)
  // Deadlines fit the ages: the "expirado" of 18 days ago had 10 days, while the "metade" of 14
  // days ago is still inside its 15. Signature fields fill two columns, two per row: the third
  // signer (n = 2) goes back to x 0.1, at y 0.8.
  const caso: CasoDeExemplo = {
    id: `exemplo-${String(i + 1).padStart(2, '0')}`,
    titulo: signatarios.length > 2 ? titulo : `${titulo} — ${principal.nome}`,
    pasta: `${pasta}/${criadoEm.slice(0, 4)}`,
    etiquetas: desfecho === 'falhou' ? [...etiquetas, 'etiqueta-urgente'] : etiquetas,
    modo,
    ...(tipoDocumento && { tipoDocumento }),
    ordem: empresa ? 'sequencial' : 'paralela',
    mensagem: 'Qualquer dúvida, fale com o Departamento Pessoal.',
    prazoDias: desfecho === 'expirado' ? 10 : 15,
    lembreteACadaDias: 0,
    lembrete: { vezesPorDia: 1, porDias: 3 },
    origem: { tipo: 'avulso' },
    campos: signatarios.map(({ id: signatarioId }, n) => ({
      id: `c${n + 1}`,
      signatarioId,
      documentoId: 'd1',
      pagina: 1,
      tipo: 'assinatura',
      x: n % 2 ? 0.55 : 0.1,
      y: 0.7 + Math.floor(n / 2) * 0.1,
      w: 0.3,
      h: 0.06,
      rotulo: null,
      obrigatorio: true,
    })),
    criadoEm,
    signatarios,
    empresas: deles.length ? [...new Set(deles)].sort() : [''],
    arquivo,
    linhas: [titulo, '', ...signatarios.map(({ nome }) => nome), '', 'Documento de exemplo.'],
    ...(desfecho === 'selando' && { selando: true }),
    ...(desfecho === 'cancelado' && { canceladoEm: amanha, motivoDoCancelamento: 'Enviado com o valor errado' }),
    ...(desfecho === 'arquivado' && { arquivadoEm: depoisDe(criadoEm, 7 * 24 * 60) }),
  }
  return caso
}

const MOTIVO = 'Enviado em duplicidade para a mesma pessoa'

/** O registro da exclusão conta o que ela deixa saber; o documento, onde ele está. */
function naLixeira(caso: CasoDeExemplo): {
  caso: CasoDeExemplo
  exclusao: Partial<RegistroDeExclusao> & { id: string }
} {
  // Three days after creation, later than any answer, since the last of three comes after nine and
  // a half hours.
  const em = depoisDe(caso.criadoEm, 3 * 24 * 60)
  const prazoAte = fimDoPrazoDeGuarda({ categoria: 'contratos', prazos: PRAZOS_DE_GUARDA_PADRAO, encerradoEm: em })
  const apagarEm = depoisDe(em, DIAS_NA_LIXEIRA * 24 * 60)
  // The same id goes in the document and in the record, and is what links them.
  const id = `${caso.id}-exclusao`
  const porNome = QUEM_ENTRA.admin.nome
  return {
    caso: { ...caso, naLixeira: true, lixeira: { em, porNome, motivo: MOTIVO, apagarEm, prazoAte, exclusaoId: id } },
    exclusao: {
      id,
      envelopeId: caso.id,
      estado: 'na_lixeira',
      titulo: caso.titulo,
      quantidadeDeSignatarios: caso.signatarios.length,
      excluidoEm: em,
      excluidoPorNome: porNome,
      motivo: MOTIVO,
      categoria: 'contratos',
      dentroDoPrazoDeGuarda: true,
      prazoAte,
      apagarEm,
    },
  }
}

function gerar(hoje: Dia, acervo: Acervo, ambiente: string): DocumentoDeExemplo[] {
  // The start of the day, not the current time, so the result does not vary within a day.
  const agora = naHoraDoDia(hoje, 0)
  // Signers are invited by e-mail, so a record without one cannot take part.
  const fichas = acervo<Funcionario>('funcionarios').filter(
    ({ id, email, status }) => id.startsWith('pessoa-') && email && status === 'Ativo',
  )
  // The position runs on from one list to the other: the first of `ANTIGOS` is i = 16. A new entry
  // in `RECENTES` shifts the ids, kinds and people of everything after it.
  const casos = [...RECENTES, ...ANTIGOS].flatMap((quando, i) => {
    const caso = casoDe(i, quando, fichas, hoje)
    if (quando[1] !== 'lixeira') return documentosDoCaso(caso, { ambiente, agora })
    const excluido = naLixeira(caso)
    const documentos = documentosDoCaso(excluido.caso, { ambiente, agora })
    // Relies on `documentosDoCaso` returning the envelope first: the record copies its
    // verification code and file hashes, so they must come from the generated document.
    const { codigoVerificacao, documentos: arquivos } = documentos[0]!.dados as {
      codigoVerificacao: string
      documentos: { hashOriginal: string }[]
    }
    const hashesOriginais = arquivos.map(({ hashOriginal }) => hashOriginal)
    return [
      ...documentos,
      documento('assinaturas_exclusoes', {
        ...excluido.exclusao,
        codigoVerificacao,
        hashesOriginais,
        empresas: caso.empresas,
      }),
    ]
  })
  // The first record also signs the first document (i = 0), so the person under legal hold has
  // something to hold.
  const guardada = doColaborador(fichas[0]!, 1)
  return [
    ...casos,
    documento('config', { id: 'assinaturas', setores: SETORES_DE_EXEMPLO }),
    ...ETIQUETAS.map(etiqueta => documento('assinaturas_etiquetas', etiqueta)),
    ...PASTAS.map(pasta => documento('assinaturas_pastas', pasta)),
    ...GRUPOS.map(grupo => documento('assinaturas_grupos', grupo)),
    ...modelosDeExemplo(ambiente),
    ...CONTATOS.map(pessoa => documento('assinaturas_contatos', pessoa)),
    ...DO_COFRE.map(guardado => documento('documentos', guardado)),
    documento<GuardaDaPessoa & { empresas: string[] }>('assinaturas_guardas', {
      id: 'guarda-1',
      ativa: true,
      chaves: [`ficha:${guardada.funcionarioId}`],
      nome: guardada.nome,
      motivo: 'Reclamação trabalhista nº 0100123-45.2026.5.01.0001',
      ligadaEm: naHoraDoDia(somarDias(hoje, -40), 10),
      ligadaPorNome: QUEM_ENTRA.admin.nome,
      empresas: [fichas[0]!.empresaId ?? ''],
    }),
  ]
}

/** Um ano de documentos, em todos os estados. */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro'], gerar }
