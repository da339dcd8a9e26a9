import type { OutroRegistro, Procura, RegraDaColecao } from '@nuvem/comum/acesso'
import type { RegistroExigido } from '@nuvem/comum/arquivos'
import { serveDeId } from '@nuvem/comum/caminhos'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, naoApaga, naoMudou, soCresce } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { ehDesenho } from '@/assinaturas/pad/ehDesenho'
import { paraISO } from '@/data/calendario/fuso'
import { chegouTarde, horaAceita } from '@/data/offline/horaDoAparelho'
import { permissaoDoMovimentoDePatrimonio } from '@/sessao/permissoes/acoes'
import { type Ator, type acaoDaMudanca, atorPode, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { abreOPatrimonio } from '@/sessao/permissoes/direitos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { consertoVale } from '../consertar/idaEVolta'
import type { Ativo, EventoDoAtivo, TipoDeEventoDoAtivo, TipoDePosse } from '../tipos'
import { motivoDaRecusaDaAcao } from './acoes'
import { comOQueFaltaContar, estavaOndeSeDizia } from './fichaDerivada'
import { MUDOU_ENTRETANTO } from './ondeEstaOBem'

type Escreve = RegraDaColecao<Ator>['escreve']

const abre = ({ role, permissoes, isSuperAdmin }: Ator, ...telas: string[]): boolean =>
  telas.some(tela => podeAbrir(role, tela, permissoes, isSuperAdmin))

/** Quem cuida do almoxarifado mexe nos cadastros dele, também quando o papel de base não mexe em nenhum. */
export const podeNoAlmoxarifado = (quem: Ator, acao: ReturnType<typeof acaoDaMudanca>): boolean =>
  atorPode(quem, acao) || (quem.role === 'Colaborador' && temPapel(quem, 'Suprimentos'))

interface PostoDeEntao {
  quando: unknown
  nome: unknown
  clienteId: unknown
}

/**
 * O cliente que o registro diz pode ser inventado; o do posto, não. `deEntao` é o posto como o registro o diz, e vale para o
 * que esperou pela rede enquanto ele se apagava.
 */
export function alcancaOPosto(quem: Ator, postoId: unknown, outro: OutroRegistro, deEntao?: PostoDeEntao): boolean {
  const alcanca = (dados: DadosCrus) => estaAoAlcance('postos', quem, { id: String(postoId), dados })
  const dados = outro('postos', postoId)
  if (dados) return alcanca(dados)
  const { quando, nome, clienteId } = deEntao ?? {}
  return chegouTarde(quando, new Date()) && typeof nome === 'string' && !!nome.trim() && alcanca({ clienteId })
}

const mexeEmBens = (quem: Ator, acao: 'inserir' | 'editar'): boolean =>
  abreOPatrimonio(quem) && podeNoAlmoxarifado(quem, acao)

export const cadastraBens = (quem: Ator): boolean => mexeEmBens(quem, 'inserir')
export const editaBens = (quem: Ator): boolean => mexeEmBens(quem, 'editar')

// Bens

const soUmaEntrada = (ativoId: string, procurar: Procura): boolean => {
  const eventos = procurar<EventoDoAtivo>('ativos_eventos', [['ativoId', '==', ativoId]])
  return eventos.length === 1 && eventos[0]!.tipo === 'entrada'
}

/** Um bem nasce com o acontecimento de que o servidor tira a ficha dele, e com um número que é só seu. */
export const escreveAtivo: Escreve = (quem, mudanca, _outro, procurar = () => []) => {
  const { id, depois } = mudanca
  if (!depois || !mexeEmBens(quem, ehCriacao(mudanca) ? 'inserir' : 'editar')) return false
  if (!ehCriacao(mudanca)) return naoMudou(mudanca, ['patrimonio', 'clienteId'])
  const { patrimonio } = depois
  if (typeof patrimonio !== 'string' || patrimonio.trim() === '') return false
  const repetido = procurar<Ativo>('ativos', [['patrimonio', '==', patrimonio]]).some(outro => outro.id !== id)
  recusarSe(repetido && `O número ${patrimonio} já é de outro bem.`)
  return soUmaEntrada(id, procurar)
}

// Acontecimentos

/** Mais do que isto à frente, foi o relógio do servidor que se acertou. */
const MAIOR_AVANCO_MS = 1_000
let ultimaHoraDada = 0

/**
 * Os acontecimentos se contam em ordem: um telefone adiantado valeria mais que todos os que viessem depois. E dos que ele manda de
 * seguida, dois não ficam com a mesma hora: a devolução podia contar-se antes da entrega.
 */
function horaNaVidaDoBem(dita: unknown): Date {
  const agora = Date.now()
  const aceita = horaAceita(dita, agora)
  if (+aceita < agora) return aceita
  const seguinte = ultimaHoraDada + 1
  ultimaHoraDada = seguinte > agora && seguinte - agora < MAIOR_AVANCO_MS ? seguinte : agora
  return new Date(ultimaHoraDada)
}

export const assinaEvento = ({ uid, nome }: Ator, { quando }: DadosCrus): DadosCrus => ({
  registradoPorUid: uid,
  registradoPorNome: nome,
  quando: paraISO(horaNaVidaDoBem(quando)),
})

/** Para onde cada um leva o bem; os outros não o levam a lugar nenhum. */
const DESTINOS: Partial<Record<TipoDeEventoDoAtivo, readonly (TipoDePosse | null)[]>> = {
  entrada: ['posto', 'almoxarifado'],
  entrega: ['pessoa'],
  devolucao: ['posto', 'almoxarifado'],
  transferencia: ['posto', 'almoxarifado'],
  'manutencao-envio': ['terceiro', 'almoxarifado'],
  'manutencao-retorno': ['posto', 'almoxarifado', 'pessoa', null],
  reativacao: ['posto', 'almoxarifado', null],
}
const CADASTROS = { posto: 'postos', pessoa: 'funcionarios', almoxarifado: null, terceiro: null } as const

/** O posto ou a pessoa existe, e está ao alcance de quem registra. */
function destinoVale(quem: Ator, evento: EventoDoAtivo, outro: OutroRegistro, procurar: Procura): boolean {
  const { tipo, destino, quando, clienteId } = evento
  if (!(DESTINOS[tipo] ?? [null]).includes(destino?.tipo ?? null)) return false
  const cadastro = destino && CADASTROS[destino.tipo]
  if (!cadastro) return true
  const { id, nome } = destino
  if (!serveDeId(id)) return false
  // Para o posto apagado entretanto o bem foi mesmo, e o acervo o mostra sem endereço.
  if (cadastro === 'postos') return alcancaOPosto(quem, id, outro, { quando, nome, clienteId })
  const alcanca = (dados: DadosCrus, qual = id) => estaAoAlcance(cadastro, quem, { id: qual, dados })
  const dados = outro(cadastro, id)
  if (dados) return alcanca(dados)
  const [fica] = procurar('funcionarios', [['juntouFichas', 'array-contains', id]])
  return !!fica && alcanca(fica, fica.id as string)
}

/** O servidor soma os custos do bem. */
const valorVale = ({ valorCentavos = 0 }: EventoDoAtivo): boolean =>
  Number.isSafeInteger(valorCentavos) && valorCentavos >= 0

function provaVale({ assinaturaDataUrl, assinadoPeloRosto, confirmacaoFacial }: EventoDoAtivo): boolean {
  if (assinaturaDataUrl !== undefined && !ehDesenho(assinaturaDataUrl)) return false
  return !assinadoPeloRosto || confirmacaoFacial?.resultado === 'confere'
}

const podeRegistrar = (quem: Ator, tipo: TipoDeEventoDoAtivo): boolean => {
  const acao = permissaoDoMovimentoDePatrimonio(tipo)
  return !acao || atorPode(quem, acao)
}

/** Só um acontecimento que ainda vale se estorna, e só por quem o poderia ter registrado. A entrada, nunca. */
function estornoVale(
  quem: Ator,
  { id, ativoId, estornaEventoId }: EventoDoAtivo,
  outro: OutroRegistro,
  procurar: Procura,
): boolean {
  const desfeito = outro('ativos_eventos', estornaEventoId) as EventoDoAtivo | null
  if (desfeito?.ativoId !== ativoId || desfeito.tipo === 'estorno' || desfeito.tipo === 'entrada') return false
  const estornos = procurar<EventoDoAtivo>('ativos_eventos', [['estornaEventoId', '==', estornaEventoId]])
  if (!podeRegistrar(quem, desfeito.tipo)) return false
  recusarSe(estornos.some(e => e.id !== id) && 'Este registro já foi estornado.')
  return true
}

function aceitaAcontecimentos({ estado, baixadoEm }: Partial<Ativo>, { tipo, quando }: EventoDoAtivo): boolean {
  if (tipo === 'estorno') return true
  if (tipo === 'reativacao') return estado === 'baixado'
  // O que se fez sem sinal entra, também depois da baixa: pode trazer a assinatura de quem recebeu o bem.
  return estado !== 'baixado' || quando < (baixadoEm ?? '') || chegouTarde(quando, new Date())
}

const MUDAM_DE_LUGAR: ReadonlySet<TipoDeEventoDoAtivo> = new Set<TipoDeEventoDoAtivo>([
  ...(['entrega', 'devolucao', 'transferencia', 'manutencao-envio'] as const),
])

/**
 * Dois que movem o mesmo bem ao mesmo tempo: o segundo ainda o via onde já não estava. O que se fez sem sinal entra, pela assinatura
 * que pode trazer. Da assistência só volta com o que ela cobrou: mudado de lugar, a ordem ficava aberta.
 */
function saiuDeOndeEsta(evento: EventoDoAtivo, ativo: Partial<Ativo>, lerOutros: () => EventoDoAtivo[]): boolean {
  if (!MUDAM_DE_LUGAR.has(evento.tipo) || chegouTarde(evento.quando, new Date())) return true
  const agora = comOQueFaltaContar(ativo as Ativo, lerOutros())
  if (!estavaOndeSeDizia(agora, evento.origem)) return false
  recusarSe(agora.estado === 'manutencao' && motivoDaRecusaDaAcao(agora, 'transferir'))
  return true
}

const ACONTECIMENTOS: ReadonlySet<unknown> = new Set<TipoDeEventoDoAtivo>([
  ...(['entrada', 'entrega', 'devolucao', 'transferencia', 'manutencao-envio', 'manutencao-retorno'] as const),
  ...(['contagem', 'ocorrencia', 'baixa', 'reativacao', 'estorno'] as const),
])

export const escreveEvento: Escreve = (quem, mudanca, outro, procurar = () => []) => {
  if (!ehCriacao(mudanca) || !ACONTECIMENTOS.has(mudanca.depois!.tipo)) return false
  const evento = { ...mudanca.depois, id: mudanca.id } as unknown as EventoDoAtivo
  const ativo = outro('ativos', evento.ativoId) as Partial<Ativo> | null
  if (!ativo || ativo.patrimonio !== evento.patrimonio) return false
  if (!destinoVale(quem, evento, outro, procurar) || !provaVale(evento) || !valorVale(evento)) return false
  if (evento.tipo === 'entrada')
    return (
      cadastraBens(quem) &&
      !ativo.derivadoEm &&
      aceitaAcontecimentos(ativo, evento) &&
      soUmaEntrada(evento.ativoId, procurar)
    )
  if (evento.tipo === 'estorno') return abreOPatrimonio(quem) && estornoVale(quem, evento, outro, procurar)
  const outros = () =>
    procurar<EventoDoAtivo>('ativos_eventos', [['ativoId', '==', evento.ativoId]]).filter(({ id }) => id !== evento.id)
  if (!abre(quem, 'equipamentos', 'auditoria-posto', 'ler-codigo') || !podeRegistrar(quem, evento.tipo)) return false
  const aindaVale =
    aceitaAcontecimentos(ativo, evento) && consertoVale(evento, ativo, outros) && saiuDeOndeEsta(evento, ativo, outros)
  recusarSe(!aindaVale && MUDOU_ENTRETANTO)
  return true
}

// Anexos

export const cuidaDosAnexos = (quem: Ator): boolean =>
  abreOPatrimonio(quem) && (atorPode(quem, 'patrimonioMover') || cadastraBens(quem))

export const tiraAnexos = (quem: Ator): boolean => cuidaDosAnexos(quem) && podeNoAlmoxarifado(quem, 'excluir')

export const assinaAnexo = ({ uid, nome }: Ator): DadosCrus => ({ enviadoPorUid: uid, enviadoPorNome: nome })

export const escreveAnexo: Escreve = (quem, mudanca, outro) => {
  if (!cuidaDosAnexos(quem)) return false
  const { depois } = mudanca
  if (!depois) return tiraAnexos(quem)
  return (
    !!outro('ativos', depois.ativoId) &&
    (ehCriacao(mudanca) || naoMudou(mudanca, ['ativoId', 'caminho', 'url', 'enviadoPorUid']))
  )
}

/** "orgs/{ambiente}/patrimonio/{bem}/{arquivo}" */
const PARTE_DO_BEM = 3

/** O bem tem de existir e estar ao alcance de quem mexe no arquivo. */
export const bemDoArquivo = (quem: Ator, caminho: string): RegistroExigido => ({
  colecao: 'ativos',
  grupos: [[[CAMPO_ID, '==', caminho.split('/')[PARTE_DO_BEM] ?? ''], ...leituraDe('ativos').linhas(quem)]],
})

// Ajustes

/** Quem manda um bem a uma assistência nova a acrescenta à lista; tirar ou mudar uma é só do Admin. */
export const escreveAssistencias: Escreve = (quem, mudanca) =>
  temPapel(quem, 'Admin') || (naoApaga(mudanca) && abreOPatrimonio(quem) && soCresce(mudanca, 'assistencias'))
