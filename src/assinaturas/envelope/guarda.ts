import { type Dia, somarMeses } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import type { CategoriaDeGuarda, Envelope, GuardaDaPessoa, PrazoDeGuarda, RegistroDeExclusao } from '../tipos'
import { MOTIVO } from './constantes'
import { celularNormalizado, cpfDeOnze, emailNormalizado } from './contatos'

const DA_CONCLUSAO = 'anos depois da conclusão do documento'

export const CATEGORIAS_DE_GUARDA: Readonly<
  Record<CategoriaDeGuarda, { rotulo: string; base: string; anos: number; curto: string }>
> = {
  trabalhista: {
    rotulo: 'Trabalhista (contrato, advertência, espelho, termos do colaborador)',
    curto: 'Trabalhista',
    base: 'anos depois do desligamento (quando o documento é de um colaborador da ficha); sem ficha, depois da conclusão',
    anos: 5,
  },
  saude: { rotulo: 'Saúde ocupacional (ASO, PPP, laudos)', curto: 'Saúde ocupacional', base: DA_CONCLUSAO, anos: 20 },
  fiscal: { rotulo: 'Fiscal e tributário', curto: 'Fiscal', base: DA_CONCLUSAO, anos: 5 },
  contratos: {
    rotulo: 'Contratos e outros documentos',
    curto: 'Contratos e outros',
    base: DA_CONCLUSAO,
    anos: 10,
  },
}

const CATEGORIAS = Object.keys(CATEGORIAS_DE_GUARDA) as CategoriaDeGuarda[]
export const ehCategoria = (valor: unknown): valor is CategoriaDeGuarda => CATEGORIAS.some(chave => chave === valor)

/** Sem quem o diga: o que um colaborador assinou é trabalhista. */
export const categoriaSugerida = ({ signatarios = [] }: Pick<Envelope, 'signatarios'>): CategoriaDeGuarda =>
  signatarios.some(({ funcionarioId }) => funcionarioId) ? 'trabalhista' : 'contratos'

export const anosMaximosDeGuarda = 100

export const PRAZOS_DE_GUARDA_PADRAO: readonly PrazoDeGuarda[] = CATEGORIAS.map(categoria => ({
  categoria,
  anos: CATEGORIAS_DE_GUARDA[categoria].anos,
}))

export function prazosDeGuardaNormalizados(lista: unknown): PrazoDeGuarda[] {
  const guardados: { categoria?: unknown; anos?: unknown }[] = Array.isArray(lista) ? lista.filter(Boolean) : []
  return PRAZOS_DE_GUARDA_PADRAO.map(padrao => {
    const guardado = guardados.find(({ categoria }) => categoria === padrao.categoria)?.anos
    const anos = typeof guardado === 'string' && !guardado.trim() ? Number.NaN : Number(guardado ?? Number.NaN)
    return Number.isInteger(anos) && anos >= 0 && anos <= anosMaximosDeGuarda ? { ...padrao, anos } : { ...padrao }
  })
}

export const DIAS_NA_LIXEIRA = 30
export const MINIMO_DO_MOTIVO_DA_EXCLUSAO = 15
export const tamanhoMaximoDoMotivoDaExclusao = MOTIVO.maximo
export const PALAVRA_DE_CONFIRMACAO = 'EXCLUIR'
/** A guarda judicial: o processo, ou o motivo. */
export const MOTIVO_DA_GUARDA = { minimo: 5, maximo: 300 }

export const AVISO_DOS_PRAZOS = 'Prazos sugeridos — confirme com o advogado da empresa antes de excluir.'
export const AVISO_DA_PROVA =
  'Sem a prova, a empresa fica sem defesa: se este documento for pedido num processo e não for apresentado, o juiz pode considerar verdadeiros os fatos que ele provaria (Código de Processo Civil, art. 400).'
export const AVISO_EM_EXCLUSAO = 'Este documento está em processo de exclusão pela empresa que o enviou.'

/** `data` já escrita para leitura. */
export const avisoDeEliminado = (data?: string): string =>
  `Este documento foi eliminado pela empresa${data ? ` em ${data}` : ''}.`

export const ESTADOS_DA_EXCLUSAO: Readonly<Record<RegistroDeExclusao['estado'], string>> = {
  na_lixeira: 'Na lixeira',
  restaurado: 'Restaurado',
  eliminado: 'Apagado de vez',
}

export interface PedidoDeExclusao {
  motivo: string
  confirmacao: string
  categoria?: CategoriaDeGuarda
}

export function problemasDaExclusao({ motivo, confirmacao, categoria }: PedidoDeExclusao): string[] {
  const { length } = motivo.trim()
  const problemas = [
    length < MINIMO_DO_MOTIVO_DA_EXCLUSAO &&
      `Escreva o motivo da exclusão (pelo menos ${MINIMO_DO_MOTIVO_DA_EXCLUSAO} letras).`,
    length > tamanhoMaximoDoMotivoDaExclusao && `O motivo passa de ${tamanhoMaximoDoMotivoDaExclusao} letras.`,
    confirmacao.trim().toUpperCase() !== PALAVRA_DE_CONFIRMACAO && `Para confirmar, digite ${PALAVRA_DE_CONFIRMACAO}.`,
    categoria !== undefined && !ehCategoria(categoria) && 'Tipo de documento (para o prazo de guarda) inválido.',
  ]
  return problemas.filter(problema => problema !== false)
}

interface ComChaves {
  funcionarioId?: string | null
  cpf?: string | null
  email?: string | null
  celular?: string | null
}

/** Por onde se reconhece a mesma pessoa em documentos diferentes. */
export function chavesDaPessoa({ funcionarioId, cpf, email, celular }: ComChaves): string[] {
  const partes = {
    ficha: funcionarioId && /^[\w-]{1,64}$/.test(funcionarioId) ? funcionarioId : null,
    cpf: cpfDeOnze(cpf),
    email: emailNormalizado(email),
    cel: celularNormalizado(celular),
  }
  return Object.entries(partes).flatMap(([nome, valor]) => (valor ? `${nome}:${valor}` : []))
}

export function guardasDaPessoa<G extends Pick<GuardaDaPessoa, 'ativa' | 'chaves'>>(
  pessoa: ComChaves,
  guardas: readonly G[],
): G[] {
  const dela = new Set(chavesDaPessoa(pessoa))
  return guardas.filter(({ ativa, chaves }) => ativa && chaves.some(chave => dela.has(chave)))
}

/** O e-mail da família ou o celular da portaria são de várias pessoas. */
const soDelaSao = (chaves: readonly string[]): string[] => chaves.filter(chave => /^(ficha|cpf):/.test(chave))

/** O contato só reconhece quem não tem, dos dois lados, uma ficha ou um CPF. */
export function saoAMesma(uma: ComChaves, outra: ComChaves): boolean {
  const [dela, daOutra] = [chavesDaPessoa(uma), chavesDaPessoa(outra)]
  const emComum = dela.filter(chave => daOutra.includes(chave))
  const distinguem = soDelaSao(dela).length > 0 && soDelaSao(daOutra).length > 0
  return (distinguem ? soDelaSao(emComum) : emComum).length > 0
}

/**
 * As guardas ligadas em nome desta pessoa: se a sua já está ligada, e quais se desligam com ela. A de quem só tem o mesmo
 * contato também lhe segura os documentos, mas não é dela.
 */
export function guardasEmNomeDe<G extends Pick<GuardaDaPessoa, 'ativa' | 'chaves'>>(
  pessoa: ComChaves,
  guardas: readonly G[],
): { ligada: boolean; desligam: G[] } {
  const dela = soDelaSao(chavesDaPessoa(pessoa))
  const achadas = guardasDaPessoa(pessoa, guardas)
  const proprias = achadas.filter(({ chaves }) => chaves.some(chave => dela.includes(chave)))
  const peloContato = achadas.filter(({ chaves }) => !soDelaSao(chaves).length)
  return { ligada: (dela.length ? proprias : peloContato).length > 0, desligam: [...proprias, ...peloContato] }
}

/** Quem desliga a guarda de uma pessoa pode só saber de um dos processos; vazia quando há só um. */
export const guardasQueCaemJuntas = (desligam: readonly Pick<GuardaDaPessoa, 'motivo' | 'ligadaPorNome'>[]): string =>
  desligam.length > 1
    ? `Desliga de uma vez as guardas de ${desligam.length} processos: ${desligam.map(({ motivo, ligadaPorNome }) => `${motivo} (${ligadaPorNome})`).join('; ')}.`
    : ''

/** Se um processo judicial, pelo documento ou por uma pessoa dele, proíbe que se apague. */
export const guardadoPorProcesso = (
  { guardaJudicial, signatarios = [] }: Pick<Envelope, 'guardaJudicial' | 'signatarios'>,
  guardas: readonly Pick<GuardaDaPessoa, 'ativa' | 'chaves'>[],
): boolean => !!guardaJudicial?.ligadaEm || signatarios.some(pessoa => guardasDaPessoa(pessoa, guardas).length > 0)

export const estaNaLixeira = ({ naLixeira }: Pick<Envelope, 'naLixeira'>): boolean => naLixeira === true

const UM_DIA = 86_400_000

/** Dias inteiros que faltam, para cima; 0 quando já passou. */
export function diasAte(instante: unknown, agora: unknown): number {
  const [fim, inicio] = [paraMs(instante), paraMs(agora)]
  return fim === null || inicio === null ? 0 : Math.max(0, Math.ceil((fim - inicio) / UM_DIA))
}

interface DocumentoGuardado {
  categoria: CategoriaDeGuarda
  prazos: readonly PrazoDeGuarda[]
  /** Quando acabou, como quer que tenha acabado. */
  encerradoEm: string
  /** Do colaborador da ficha: vazio enquanto ele trabalha; sem ficha, nada. */
  desligamentoEm?: Dia | ''
}

/** O último dia do prazo sugerido; nulo enquanto o colaborador não sai, porque o prazo nem começou a correr. */
export function fimDoPrazoDeGuarda({ categoria, prazos, encerradoEm, desligamentoEm }: DocumentoGuardado): Dia | null {
  const anos = prazos.find(prazo => prazo.categoria === categoria)?.anos ?? CATEGORIAS_DE_GUARDA[categoria].anos
  const doColaborador = categoria === 'trabalhista' && desligamentoEm !== undefined
  const inicio = doColaborador ? desligamentoEm : diaNoFuso(encerradoEm)
  return inicio ? somarMeses(inicio, anos * 12) : null
}
