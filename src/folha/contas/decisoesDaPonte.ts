/*
 * Decides, for each line a payroll closing wants to put in the accounts payable, what to do about
 * an entry kept under the old id, which carried no company. It writes nothing itself: the caller
 * brings the old entries and the month's other closings, and gets back one decision per line plus
 * a summary. pelaAntiga judges the origin and state of the old entry; if that entry may be
 * deleted, pelaDona compares amounts to find whose it is. A single 'parar' turns `pode` off for
 * the whole batch.
 */
import { rotulosDaSituacaoDaConta, veredictoDaContaEmDobro } from '@/beneficios/pagar/veredictoDaConta'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, jaSaiuDinheiro, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { FolhaFechada } from '../folhaFechada'
import { idAntigoDaPonte, type LinhaDaPonte, type PonteDaFolha, ponteDaFolha } from './ponteDaFolha'

interface Veredito {
  tipo: 'gravar' | 'substituir' | 'gravar-ao-lado' | 'travada' | 'parar'
  dona?: string
  motivo?: string
  aviso?: string
}

export interface DecisaoDaPonte extends Veredito {
  despesa: LinhaDaPonte
  idAntigo: string
  /**
   * Present whenever an old entry was found, even if the verdict is 'gravar'; absent when there
   * was none or its reading failed.
   */
  valorAntigo?: number
}

export interface DecisoesDaPonte {
  decisoes: DecisaoDaPonte[]
  pode: boolean
  motivoDaParada: string | null
  travadas: DecisaoDaPonte[]
  avisos: string[]
}

interface Pedido {
  ponte: Pick<PonteDaFolha, 'competencia' | 'despesas'>
  idDoFechamento: string
  fechadasDaCompetencia: readonly Pick<FolhaFechada, 'id' | 'competencia' | 'empresaId' | 'linhas'>[]
  /** O que há sob o id sem empresa de cada linha. */
  antigas: ReadonlyMap<string, Despesa | null | 'falhou'>
  hoje: Dia
  fechadoAte?: string | null
  nomeDaEmpresa: (id: string) => string | undefined
}

interface OutraDona {
  idAntigo: string
  dona: string
  centavos: number
  doGrupo: boolean
}

/**
 * Recomputes the lines of the month's other closings, because several companies can share one old
 * id. Only that id and the amount are used, so ponteDaFolha gets no post names or due dates.
 */
const outrasDonas = ({ ponte, idDoFechamento, fechadasDaCompetencia, nomeDaEmpresa }: Pedido): OutraDona[] =>
  fechadasDaCompetencia
    .filter(({ id, competencia }) => id !== idDoFechamento && competencia === ponte.competencia)
    .flatMap(fechada => {
      const { empresaId } = fechada
      const dona = empresaId
        ? `a folha de ${nomeDaEmpresa(empresaId) || empresaId}`
        : 'o fechamento antigo do grupo inteiro'
      return ponteDaFolha({ fechada }).despesas.map(linha => ({
        idAntigo: idAntigoDaPonte(linha),
        dona,
        centavos: linha.valorCentavos,
        doGrupo: !empresaId,
      }))
    })

export const situacaoNoTexto = (situacao: keyof typeof rotulosDaSituacaoDaConta): string =>
  `"${rotulosDaSituacaoDaConta[situacao]}"`

const juntar = (donas: readonly OutraDona[], elo: string) => donas.map(({ dona }) => dona).join(elo)

/** O lançamento antigo não diz de que empresa é: só o valor o denuncia. */
function pelaDona({ descricao, valorCentavos }: LinhaDaPonte, antigo: number, outras: readonly OutraDona[]): Veredito {
  const oAntigo = `${descricao}: o lançamento antigo (${formatarCentavos(antigo)})`
  const empresas = juntar(
    outras.filter(({ doGrupo }) => !doGrupo),
    ' e ',
  )
  // With no other candidate, or with an amount equal to this closing's, the old entry is replaced.
  // Equality wins even if another company has the same figure, hence the notice to relaunch that
  // one. `empresas` is '' when no other company is a candidate, and then no notice is added.
  if (!outras.length || antigo === valorCentavos) {
    const aviso = `${descricao}: ${empresas} também tem gente nesta linha. Se já tinha sido lançada, relance: a linha dela pode ter sido apagada pelo defeito antigo (o id não levava a empresa).`
    return { tipo: 'substituir', ...(empresas && { aviso }) }
  }
  // From here the amount differs from this closing's. Take an old entry of 50000 centavos against
  // 30000 here: if the group closing gives 50000, it is replaced; if only another company does, it
  // stays and the new line goes beside it; if nobody does, the batch stops. The group is tested
  // first, so it wins a tie.
  const iguais = outras.filter(({ centavos }) => centavos === antigo)
  if (iguais.some(({ doGrupo }) => doGrupo)) {
    const relance = empresas
      ? `Relance também ${empresas}: até lá, a parte dela não está no Contas a Pagar.`
      : 'Relance as outras empresas com gente neste posto, se houver.'
    return {
      tipo: 'substituir',
      aviso: `${oAntigo} era do fechamento do grupo inteiro, que incluía esta empresa. Saiu, e entrou só a parte desta. ${relance}`,
    }
  }
  const dona = juntar(iguais, ' ou ')
  if (dona)
    return {
      tipo: 'gravar-ao-lado',
      dona,
      aviso: `${oAntigo} é de ${dona} e ficou intacto — ele é substituído quando essa folha for relançada.`,
    }
  const valores = outras.map(({ dona, centavos }) => `${dona} dá ${formatarCentavos(centavos)}`).join(', ')
  return {
    tipo: 'parar',
    motivo: `${oAntigo} não diz de qual empresa ele é — esta folha dá ${formatarCentavos(valorCentavos)}, ${valores}. Apagá-lo poderia sumir com o custo de outra empresa; gravar ao lado poderia dobrar o desta. Peça ao financeiro para conferir e CANCELAR a linha antiga no Contas a Pagar; depois lance de novo.`,
  }
}

function pelaAntiga(linha: LinhaDaPonte, antiga: Despesa, outras: readonly OutraDona[], pedido: Pedido): Veredito {
  const valor = formatarCentavos(antiga.valorCentavos)
  // The origin is tested before the status, so an entry made by other means under this id stops
  // the batch even when cancelled.
  if (antiga.origem !== ORIGEM_DA_PONTE)
    return {
      tipo: 'parar',
      motivo: `${linha.descricao}: existe um lançamento com o id da ponte que NÃO foi feito pela ponte (${valor}). Não sei o que ele é — confira com o financeiro antes de lançar.`,
    }
  // Num fechamento sem empresa os dois ids são um só: o que está lá é a própria linha.
  if (antiga.id === linha.id || (antiga.status === 'Cancelada' && !jaSaiuDinheiro(antiga))) return { tipo: 'gravar' }
  // Reached only by a bridge entry with a different id that is not cancelled or has money already
  // out. If it can't be deleted, just this line is held back.
  const { podeApagar, situacao, motivo } = veredictoDaContaEmDobro(antiga, pedido.hoje, pedido.fechadoAte)
  if (podeApagar) return pelaDona(linha, antiga.valorCentavos, outras)
  return {
    tipo: 'travada',
    motivo: `${linha.descricao}: esta competência já tem lançamento antigo ${situacaoNoTexto(situacao)} (${valor}): acerto manual com o financeiro.${jaSaiuDinheiro(antiga) ? '' : ` ${motivo}`} A linha nova NÃO foi gravada — por cima da antiga, o custo contaria duas vezes.`,
  }
}

/** O que fazer, linha a linha, com o que um fechamento sem empresa deixou no Contas a Pagar. */
export function decisoesDaPonte(pedido: Pedido): DecisoesDaPonte {
  const donas = agruparPor(outrasDonas(pedido), ({ idAntigo }) => idAntigo)
  const decisoes = pedido.ponte.despesas.map((despesa): DecisaoDaPonte => {
    const idAntigo = idAntigoDaPonte(despesa)
    const antiga = pedido.antigas.get(idAntigo)
    // Covers both null and an id missing from the map. 'falhou' is kept apart because an unread
    // entry may well exist.
    if (!antiga) return { tipo: 'gravar', despesa, idAntigo }
    if (antiga === 'falhou') {
      const motivo = `${despesa.descricao}: não consegui conferir se existe o lançamento antigo desta linha. Tente de novo — nada foi gravado.`
      return { tipo: 'parar', despesa, idAntigo, motivo }
    }
    const veredito = pelaAntiga(despesa, antiga, donas.get(idAntigo) ?? [], pedido)
    return { ...veredito, despesa, idAntigo, valorAntigo: antiga.valorCentavos }
  })
  // Only 'parar' counts: 'travada' lines are reported apart and leave `pode` true. The text says
  // nothing was launched, so the caller must check `pode` before writing.
  const paradas = decisoes.filter(({ tipo }) => tipo === 'parar').map(({ motivo }) => `• ${motivo}`)
  const quantas = paradas.length === 1 ? '1 linha não deu' : `${paradas.length} linhas não deram`
  return {
    decisoes,
    pode: !paradas.length,
    motivoDaParada: paradas.length
      ? `Não lancei nada: ${quantas} para decidir com segurança.\n\n${paradas.join('\n')}`
      : null,
    travadas: decisoes.filter(({ tipo }) => tipo === 'travada'),
    avisos: decisoes.flatMap(({ aviso }) => aviso ?? []),
  }
}
