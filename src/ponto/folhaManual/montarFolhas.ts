/*
 * Turns people, their posts and the period's records into one sheet of data each, plus a list of
 * warnings for whoever prints. Records are split per person once, before the loop. For each person
 * the code then picks the post to print, the schedule to follow and the calendar to apply, and
 * hands them to gradeDaFolhaManual, whose result feeds both the sheet and several warnings. A
 * missing post or company does not drop the sheet: it comes out with blanks or fallbacks and a
 * warning.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { SITUACAO_AFASTADO, situacaoNaData } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { daPessoa, type Registros, separados } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { jornadaParaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { lotacaoNoPeriodo, postoPorDia, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { turnosValendo } from '@/escalas/valendo/turnosValendo'
import { type GradeDaFolhaManual, gradeDaFolhaManual } from './grade'
import { estaNoRecorte, type PessoaDaFolha, type Recorte } from './quemTemFolha'

export interface EmpresaDaFolha {
  razaoSocial: string
  cnpj: string
  endereco: string
  logoDataUrl?: string
}

export interface FolhaManual {
  pessoa: Pick<Funcionario, 'nome' | 'matricula' | 'cpf' | 'pis' | 'cargo'>
  lotacao: { postoNome: string; clienteNome: string }
  /**
   * Null when the person has no active allocation, or when lotacaoNoPeriodo gives nothing for the
   * period.
   */
  escala: Lotacao | null
  grade: GradeDaFolhaManual
  periodo: Periodo
  empresa: EmpresaDaFolha | null
  emitidoEm: string
}

export interface AvisoDaFolha {
  /** No aviso de uma empresa, "empresa:" e o id dela. */
  funcionarioId: string
  nome: string
  texto: string
}

export interface PedidoDasFolhas {
  pessoas: readonly PessoaDaFolha[]
  recorte?: Recorte
  periodo: Periodo
  postos: readonly Posto[]
  config?: Parameters<typeof calendariosDosPostos>[1]
  empresas: readonly Empresa[]
  empresaDoAmbiente?: EmpresaDaFolha | null
  escalas: Registros<Lotacao>
  ocorrencias: Registros<Ausencia>
  ferias: Registros<Ferias>
  turnos: Registros<Turno>
  /**
   * Decides only whether the person counts as on leave now; the days of the grid come from
   * periodo.
   */
  hoje: Dia
  emitidoEm: string
}

const semPosto = () =>
  `${seNaoTemPosto('sem lotação ativa')} — a folha sai sem posto e com todos os dias para preencher`
const SEM_FOLGAS = 'a escala não diz as folgas (ou o 12x36 não tem dia-base) — todos os dias saem para preencher'
const SEM_EMPRESA = 'sem empresa do grupo na ficha — o cabeçalho sai com os dados do ambiente'
const SEM_LOGO =
  'não tem logo cadastrado — as folhas desta empresa saem sem logo (cadastre em Administração → Empresas do Grupo)'

/**
 * Called only when work days are left open, so the choice is between leave that covers part of the
 * period and no leave at all. With 10 absence days and 12 work days the first text says that 12
 * days stay open; with 0 absence days the second text is used.
 */
const avisoDoAfastado = ({ contagem: { ausencia, trabalho } }: GradeDaFolhaManual): string =>
  ausencia
    ? `a ficha diz "Afastado", mas o afastamento lançado não cobre o período — ${trabalho} dias saem abertos para preencher; lance o afastamento (Ausências) ou confira se a pessoa volta no período`
    : 'a ficha diz "Afastado" e não há afastamento lançado no período — todos os dias de trabalho saem abertos para preencher; lance o afastamento (Ausências) ou tire esta pessoa da impressão'

const dadosDaEmpresa = ({ nome, cnpj, endereco = '', logoDataUrl }: Empresa): EmpresaDaFolha => ({
  razaoSocial: nome,
  cnpj,
  endereco,
  ...(logoDataUrl && { logoDataUrl }),
})

/** Uma folha por pessoa, na ordem em que vieram. */
export function montarFolhasManuais(pedido: PedidoDasFolhas): { folhas: FolhaManual[]; avisos: AvisoDaFolha[] } {
  const { periodo, recorte, hoje, emitidoEm, empresaDoAmbiente = null } = pedido
  const calendarios = calendariosDosPostos(pedido.postos, pedido.config)
  const expedientes = expedientesDosPostos({ calendarios })
  const postos = mapaPorId(pedido.postos)
  const empresas = mapaPorId(pedido.empresas)
  const escalas = separados(pedido.escalas)
  const turnos = separados(pedido.turnos)
  const ocorrencias = separados(pedido.ocorrencias)
  const ferias = separados(pedido.ferias)
  const avisos: AvisoDaFolha[] = []
  // Holds company objects, not people: the lookup returns the same object for each member of its
  // staff, so fifty sheets of one company add it once.
  const semLogo = new Set<Empresa>()

  const folhas = pedido.pessoas.map(({ ficha, lotacoes }): FolhaManual => {
    const { id, nome, matricula, cpf, pis, cargo } = ficha
    // The post inside the requested cut wins, so someone with two posts is printed under the one
    // that was filtered. Without a cut, or when none matches, the first is used; with no posts
    // this is undefined and the sheet gets blank names and a warning.
    const posto = lotacoes.find(lugar => estaNoRecorte(lugar, recorte)) ?? lotacoes[0]
    const lotadas = daPessoa(escalas, id)
    const ativas = lotadas.filter(({ status }) => status === 'Ativo')
    // Compares the post each active allocation had on the last day of the period, since it may
    // have moved later. Falls back to the first active one, then to null, so the schedule can
    // belong to another post than the one printed.
    const doPosto = ativas.find(ativa => naData(ativa, periodo.ate).postoId === posto?.postoId) ?? ativas[0] ?? null
    const escala = (doPosto && lotacaoNoPeriodo(lotadas, ficha, periodo, doPosto)) ?? null
    // The chosen active allocation comes first, then the inactive ones; other active allocations
    // have no say in postoPorDia. flat() removes the empty array used when there is no active one.
    const vividas = [doPosto ?? [], lotadas.filter(({ status }) => status === 'Inativo')].flat()
    const publicados = turnosValendo(daPessoa(turnos, id), { lotacoes: lotadas, pessoas: [ficha], expedientes })
    // The calendar's post is taken from the history, then from the printed post, then from the
    // schedule. Shifts pass through turnosValendo first and get their post name here; a post that
    // is not in pedido.postos leaves the name undefined.
    const grade = gradeDaFolhaManual({
      ...periodo,
      escala: jornadaParaFrequencia(escala, ficha),
      calendario: calendarios.vivido(
        postoPorDia(vividas, ficha, periodo.ate) ?? posto?.postoId ?? escala?.postoId,
        postosDoDia(lotadas, ficha),
      ),
      ocorrencias: daPessoa(ocorrencias, id),
      ferias: daPessoa(ferias, id),
      turnos: publicados.map(turno => ({ ...turno, postoNome: postos.get(turno.postoId)?.nome })),
    })
    const empresa = empresas.get(ficha.empresaId ?? '')
    if (empresa && !empresa.logoDataUrl) semLogo.add(empresa)
    // Conditions that fail leave a falsy entry, which the loop below skips. The order here is the
    // order of a person's warnings.
    const textos = [
      !posto && semPosto(),
      !!escala && grade.jornadaSemFolgas && SEM_FOLGAS,
      situacaoNaData(ficha, hoje) === SITUACAO_AFASTADO && grade.contagem.trabalho > 0 && avisoDoAfastado(grade),
      ...grade.avisos,
      !empresa && SEM_EMPRESA,
    ]
    for (const texto of textos) if (texto) avisos.push({ funcionarioId: id, nome, texto })
    return {
      pessoa: { nome, matricula, cpf, pis, cargo },
      lotacao: { postoNome: posto?.postoNome ?? '', clienteNome: posto?.clienteNome ?? '' },
      empresa: empresa ? dadosDaEmpresa(empresa) : empresaDoAmbiente,
      escala,
      grade,
      periodo,
      emitidoEm,
    }
  })
  // Must run after the map above, which fills the set while it builds the sheets.
  for (const { id, nome } of semLogo)
    avisos.push({ funcionarioId: `empresa:${id}`, nome: nome || 'Empresa sem nome', texto: SEM_LOGO })
  return { folhas, avisos }
}
