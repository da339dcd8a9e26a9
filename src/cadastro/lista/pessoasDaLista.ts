import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCpf, limparDocumento } from '@/data/texto/documento'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { veOndeTodosTrabalham } from '@/escalas/jornada/semPosto'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { RostoCadastrado } from '@/ponto/tipos'
import {
  dataDaSaida,
  estaAtiva,
  estaAtivaEm,
  normalizarSituacao,
  SITUACAO_DESLIGADO,
  situacaoNaData,
} from '../situacaoDaPessoa'
import type { Cliente, Empresa, Funcionario, SituacaoDaFicha } from '../tipos'
import { documentosComValidade } from '../validades'

export type Rosto = 'Cadastrado' | 'Pendente' | 'Não usa'

/** Uma ficha como a lista a mostra: tudo o que vem de outros registros já achado. */
export interface PessoaDaLista {
  id: string
  ficha: Funcionario
  /** A palavra do selo. */
  situacao: SituacaoDaFicha
  desligada: boolean
  /** Último dia trabalhado de quem ainda está na equipe; depois dele, falta concluir o desligamento. */
  saida: Dia | null
  empresa?: Empresa
  lotacao?: Lotacao
  postoId: string
  /** Vazio para quem é da reserva técnica; nulo enquanto não se sabe, ou de quem tem o posto fora do que se vê. */
  posto: string | null
  cliente: string
  /** Nulo para quem não pode saber. */
  rosto: Rosto | null
  docVencido: boolean
  /** Por que a ficha parece sobra de uma importação. */
  suspeita?: string
  /** O que a busca olha além do nome. */
  textoDeBusca: string
}

export interface RegistrosDaLista {
  fichas: readonly Funcionario[]
  empresas: readonly Empresa[]
  /** Nulas enquanto não se leram. */
  lotacoes: readonly Lotacao[] | null
  postos: readonly Posto[]
  clientes: readonly Pick<Cliente, 'id' | 'nome'>[]
  /** Nulo quando a pessoa que olha não pode ler rostos. */
  rostos: readonly RostoCadastrado[] | null
  suspeitas: ReadonlyMap<string, string>
}

const venceu = (ficha: Funcionario, hoje: Dia): boolean =>
  documentosComValidade.some(({ campo }) => !!ficha[campo] && ficha[campo] < hoje)

const comRosto = (rostos: readonly RostoCadastrado[]) =>
  new Set(rostos.flatMap(({ funcionarioId, ativo }) => (ativo ? [funcionarioId] : [])))

function rostoDa({ id, usaPontoFacial }: Funcionario, cadastrados: ReadonlySet<string>): Rosto {
  if (cadastrados.has(id)) return 'Cadastrado'
  return usaPontoFacial ? 'Pendente' : 'Não usa'
}

function textoDeBusca(ficha: Funcionario, ...outros: string[]): string {
  const { matricula = '', cpf = '', cargo = '', setor = '' } = ficha
  return [matricula, cpf && formatarCpf(cpf), cpf && limparDocumento(cpf), cargo, setor, ...outros].join(' ')
}

/** Cada coleção se percorre uma vez só: procurar lotação, posto e rosto por cartão travaria uma lista de milhares. */
export function montarPessoasDaLista(registros: RegistrosDaLista, hoje: Dia): PessoaDaLista[] {
  const { fichas, rostos, suspeitas } = registros
  const [empresas, postos, clientes] = [
    mapaPorId(registros.empresas),
    mapaPorId(registros.postos),
    mapaPorId(registros.clientes),
  ]
  const lotacoes = registros.lotacoes && lotacaoAtivaPorPessoa(registros.lotacoes)
  const cadastrados = rostos && comRosto(rostos)
  const semLotacao = veOndeTodosTrabalham() ? '' : null

  return fichas.map(ficha => {
    const { id } = ficha
    const desligada = !estaAtiva(ficha)
    const lotacao = desligada ? undefined : lotacoes?.get(id)
    const posto = postos.get(lotacao?.postoId ?? '')
    const cliente = (posto && clientes.get(posto.clienteId)?.nome) ?? ''
    // Quem não lê os postos, ou o de um posto apagado, ainda tem o nome guardado na lotação.
    const nomeDoPosto = posto?.nome ?? (lotacao?.postoId ? (lotacao.postoNome ?? '') : '')
    return {
      id,
      ficha,
      situacao: desligada ? SITUACAO_DESLIGADO : normalizarSituacao(ficha.status),
      desligada,
      saida: desligada ? null : dataDaSaida(ficha),
      empresa: empresas.get(ficha.empresaId ?? ''),
      lotacao,
      postoId: posto?.id ?? '',
      posto: lotacoes && (lotacao ? nomeDoPosto : semLotacao),
      cliente,
      rosto: cadastrados && rostoDa(ficha, cadastrados),
      docVencido: !desligada && estaAtivaEm(ficha, hoje) && venceu(ficha, hoje),
      suspeita: suspeitas.get(id),
      textoDeBusca: textoDeBusca(ficha, nomeDoPosto, cliente),
    }
  })
}

export const CHIPS = ['Ativo', 'Férias', 'Afastado', 'aviso', 'semRosto'] as const
export type Chip = (typeof CHIPS)[number]

export function estaNoChip({ ficha, desligada, saida, rosto }: PessoaDaLista, chip: Chip, hoje: Dia): boolean {
  if (desligada) return false
  if (chip === 'aviso') return saida !== null
  if (chip === 'semRosto') return rosto === 'Pendente'
  return situacaoNaData(ficha, hoje) === chip
}

export type ContagemDosChips = Record<Exclude<Chip, 'semRosto'>, number> & {
  /** Nulo enquanto os rostos não se leram. */
  semRosto: number | null
}

export function contarChips(pessoas: readonly PessoaDaLista[], hoje: Dia): ContagemDosChips {
  const contagem = { Ativo: 0, Férias: 0, Afastado: 0, aviso: 0, semRosto: 0 }
  for (const pessoa of pessoas) for (const chip of CHIPS) if (estaNoChip(pessoa, chip, hoje)) contagem[chip]++
  return pessoas.some(({ rosto }) => rosto === null) ? { ...contagem, semRosto: null } : contagem
}
