import type {
  CanalDoLink,
  Envelope,
  ModoDoEnvelope,
  RespostaDoSignatario,
  Signatario,
  SituacaoDoEnvelope,
} from '../tipos'

export const ROTULOS_DA_SITUACAO: Readonly<Record<SituacaoDoEnvelope, string>> = {
  em_curso: 'Em curso',
  selando: 'Finalizando',
  concluido: 'Concluído',
  recusado: 'Recusado',
  cancelado: 'Cancelado',
  expirado: 'Expirado',
}

export const ROTULOS_DO_MODO: Readonly<Record<ModoDoEnvelope, string>> = {
  assinatura: 'Assinatura',
  ciencia: 'Ciência',
  espelho: 'Espelho de ponto',
}

export const ROTULOS_DA_RESPOSTA: Readonly<Record<RespostaDoSignatario, string>> = {
  assinou: 'Assinou',
  ciente: 'Deu ciência',
  recusou: 'Recusou',
  concordo: 'Concordou',
  'concordo-com-ressalvas': 'Concordou com ressalvas',
  'nao-concordo': 'Não concordou',
}

/** As respostas de cada modo, além de "recusou", que vale em todos. */
const RESPOSTAS_DO_MODO: Readonly<Record<ModoDoEnvelope, readonly RespostaDoSignatario[]>> = {
  assinatura: ['assinou'],
  ciencia: ['ciente'],
  espelho: ['concordo', 'concordo-com-ressalvas', 'nao-concordo'],
}

/** A primeira é a de quem está de acordo. Pela empresa só se assina: com o ponto concorda quem o bateu. */
export const respostasPossiveis = (
  modo: ModoDoEnvelope,
  quem: Pick<Signatario, 'usuarioId'>,
): RespostaDoSignatario[] => [...(assinaPelaEmpresa(quem) ? ['assinou' as const] : RESPOSTAS_DO_MODO[modo]), 'recusou']

/** Em curso ou selando: ainda não acabou. */
export const EM_ANDAMENTO: ReadonlySet<SituacaoDoEnvelope> = new Set(['em_curso', 'selando'])

export const SEM_TITULO = 'Sem título'
export const SEM_NOME = 'Sem nome'

export const tituloDo = ({ titulo }: Pick<Envelope, 'titulo'>): string => titulo?.trim() || SEM_TITULO
export const nomeDe = ({ nome }: Pick<Signatario, 'nome'>): string => nome?.trim() || SEM_NOME

export const contaComoSignatario = ({ papel }: Pick<Signatario, 'papel'>): boolean => papel !== 'observador'

export const jaRespondeu = ({ resposta }: Pick<Signatario, 'resposta'>): boolean => !!resposta

export const assinaPelaEmpresa = ({ usuarioId }: Pick<Signatario, 'usuarioId'>): boolean => !!usuarioId

type ComPessoas = Pick<Envelope, 'signatarios'>

/** Quem assina, aprova ou responde; quem só recebe a cópia não conta. */
export const participantes = ({ signatarios = [] }: ComPessoas): Signatario[] => signatarios.filter(contaComoSignatario)

export const faltaResponder = (envelope: ComPessoas): Signatario[] =>
  participantes(envelope).filter(quem => !jaRespondeu(quem))

/** A quem já se pode pedir a resposta: um depois do outro, só os de menor ordem entre os que faltam. */
export function quemEstaNaVez({ ordem, signatarios }: Pick<Envelope, 'ordem' | 'signatarios'>): Signatario[] {
  const faltam = faltaResponder({ signatarios })
  if (ordem !== 'sequencial') return faltam
  const menor = Math.min(...faltam.map(quem => quem.ordem))
  return faltam.filter(quem => quem.ordem === menor)
}

/** Só estes o sistema entrega; os outros, quem envia ou o próprio painel. */
export const entregaOSistema = (canal: CanalDoLink): boolean => canal === 'email' || canal === 'whatsapp'

type ParaASituacao = Pick<Envelope, 'canceladoEm' | 'situacao' | 'signatarios' | 'modo' | 'final' | 'prazoEm'>

/** Numa ciência ou num espelho, a recusa de quem não é da empresa é uma resposta, e não o fim do documento. */
export function situacaoAtual(envelope: ParaASituacao, agora: string): SituacaoDoEnvelope {
  const { situacao, canceladoEm, modo = 'assinatura', prazoEm, final } = envelope
  if (canceladoEm || situacao === 'cancelado') return 'cancelado'
  const todos = participantes(envelope)
  if (todos.some(quem => quem.resposta === 'recusou' && (modo === 'assinatura' || assinaPelaEmpresa(quem))))
    return 'recusado'
  if (todos.length && todos.every(jaRespondeu)) return final ? 'concluido' : 'selando'
  return prazoEm && agora > prazoEm ? 'expirado' : 'em_curso'
}

export const linkDoEnvelope = (id: string): string => `/app/assinaturas?doc=${encodeURIComponent(id)}`

/** Uma letra de cada vez que se possa ditar e ler no papel. */
export const ALFABETO_DO_CODIGO = '23456789ABCDEFGHJKMNPQRSTUVWXYZ'
export const TAMANHO_DO_CODIGO = 16

/** O código que a página de verificação recebe, sem traços e em maiúsculas; nulo quando não é um. */
export function codigoNormalizado(texto: unknown): string | null {
  const codigo = String(texto ?? '')
    .replace(/[\s-]/g, '')
    .toUpperCase()
  const letras = new RegExp(`^[${ALFABETO_DO_CODIGO}]{${TAMANHO_DO_CODIGO}}$`)
  return letras.test(codigo) ? codigo : null
}

/** Como se mostra e se imprime: "ABCD-EFGH-JKMN-PQRS". */
export const codigoParaLer = (codigo: unknown): string =>
  codigoNormalizado(codigo)?.replace(/(.{4})(?=.)/g, '$1-') ?? ''

export const linkDaVerificacao = (codigo: string): string => `/v/${codigoParaLer(codigo)}`
