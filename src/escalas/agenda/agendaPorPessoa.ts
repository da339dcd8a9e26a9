/*
 * Turns the board's rows, which are arranged by post, into one agenda per person. Each person in a
 * cell becomes an appearance with its post and date; appearances are grouped by person, then by
 * day, and each day's become items carrying a single situation and its reason. Nothing is stored
 * between calls, and the input rows are left unchanged.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { VinculoDoTurno } from '../tipos'
import type { PessoaNaCelula } from './celulas'
import type { LinhaDoQuadro } from './quadro'
import { type PresencaDoTurno, turnoPublicado } from './turno'

export type SituacaoNaAgenda = 'dispensada' | 'remanejo' | 'falta' | 'afastada' | 'nao-publicado' | 'trabalha'

function situacaoNaAgenda(pessoa: PessoaNaCelula): { situacao: SituacaoNaAgenda; motivo: string | null } {
  // A closed holiday and a reassignment also fill `afastadaPor` in the cells, so both are tested
  // before the plain absence; otherwise they would come out as 'afastada'. A refusal also wins
  // over an absence.
  const ausencia = pessoa.afastadaPor || pessoa.impedidaPor
  if (pessoa.dispensadaNoFeriado) return { situacao: 'dispensada', motivo: 'Posto fechado no feriado' }
  if (pessoa.remanejadaPara) return { situacao: 'remanejo', motivo: pessoa.afastadaPor || 'Em remanejo' }
  if (pessoa.estado === 'recusado')
    return {
      situacao: 'falta',
      motivo: pessoa.respondidoPelaCentral ? 'Falta lançada pela central' : 'Avisou que não vem',
    }
  if (ausencia) return { situacao: 'afastada', motivo: ausencia }
  return { situacao: turnoPublicado(pessoa) ? 'trabalha' : 'nao-publicado', motivo: null }
}

export interface ItemDaAgenda extends ReturnType<typeof situacaoNaAgenda> {
  postoId: string
  postoNome: string
  horario: string
  funcao: string
  presenca: PresencaDoTurno | null
  avulso: boolean
}

export interface PessoaNaAgenda {
  funcionarioId: string
  nome: string
  funcao: string
  vinculo: VinculoDoTurno
  postos: string[]
  /** Uma lista para cada dia do período. */
  dias: ItemDaAgenda[][]
  diasDeTrabalho: number
}

type Linha = Pick<LinhaDoQuadro, 'posto' | 'celulas'>
type Aparicao = { pessoa: PessoaNaCelula; posto: Linha['posto']; data: Dia }

/**
 * A day without appearances arrives as undefined and gives an empty list. When a post repeats
 * within the day, the first appearance wins.
 */
function itensDoDia(aparicoes: readonly Aparicao[] = []): ItemDaAgenda[] {
  const itens = aparicoes
    .filter(({ posto }, i) => aparicoes.findIndex(outra => outra.posto.id === posto.id) === i)
    .map(({ pessoa, posto }) => {
      const { horario, funcao, presenca, avulso = false } = pessoa
      return {
        postoId: posto.id,
        postoNome: posto.nome,
        horario,
        funcao,
        presenca,
        avulso,
        ...situacaoNaAgenda(pessoa),
      }
    })
  // O turno no destino já conta a história: a marca no posto de origem sobraria.
  const noDestino = itens.some(({ avulso, situacao }) => avulso && situacao !== 'remanejo')
  // With 'remanejo' at post A and an extra 'trabalha' at post B, only B remains. If the
  // destination is not among the rows, the mark at A stays.
  return noDestino ? itens.filter(({ situacao }) => situacao !== 'remanejo') : itens
}

function pessoaNaAgenda(funcionarioId: string, aparicoes: Aparicao[], datas: readonly Dia[]): PessoaNaAgenda {
  const porDia = agruparPor(aparicoes, ({ data }) => data)
  // `dias[i]` matches `datas[i]`. Appearances outside these dates show in no day, yet still count
  // towards the role and the posts.
  const dias = datas.map(data => itensDoDia(porDia.get(data)))
  // Counts appearances, not days; the sort is stable, so a tie keeps the role grouped first.
  const [maisFrequente] = [...agruparPor(aparicoes, ({ pessoa }) => pessoa.funcao)].sort(
    ([, a], [, b]) => b.length - a.length,
  )
  // Unpublished shifts count as work too, and a day at two posts counts once.
  const trabalha = ({ situacao }: ItemDaAgenda) => situacao === 'trabalha' || situacao === 'nao-publicado'
  return {
    funcionarioId,
    nome: aparicoes[0]!.pessoa.nome || 'Sem nome',
    funcao: maisFrequente![0],
    vinculo: aparicoes.some(({ pessoa }) => pessoa.vinculo === 'freelancer') ? 'freelancer' : 'clt',
    postos: [...new Set(aparicoes.map(({ posto }) => posto.nome))].sort(compararTexto),
    dias,
    diasDeTrabalho: dias.filter(itens => itens.some(trabalha)).length,
  }
}

export function agendaPorPessoa(linhas: readonly Linha[], dias: readonly Dia[]): PessoaNaAgenda[] {
  const aparicoes = linhas.flatMap(({ posto, celulas }) =>
    celulas.flatMap(({ data, pessoas, outrasFuncoes }) =>
      [...pessoas, ...outrasFuncoes].map(pessoa => ({ pessoa, posto, data })),
    ),
  )
  return [...agruparPor(aparicoes, ({ pessoa }) => pessoa.funcionarioId)]
    .map(([funcionarioId, dela]) => pessoaNaAgenda(funcionarioId, dela, dias))
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
