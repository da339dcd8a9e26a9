import type { HistoricoDeColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { normalizarPeriodo, rotuloDoPeriodo } from '../jornada/escalaZerada'
import { CAMPOS_DA_JORNADA } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { desdeQuandoNoutroPosto } from '../jornada/lotacoesVividas'
import { descricaoDaJornada } from '../jornada/trocaDeEscala'
import type { Lotacao, MovimentoDoPosto, PeriodoZerado } from '../tipos'

type Fato = Pick<MovimentoDoPosto, 'tipo' | 'postoId'> & Partial<MovimentoDoPosto>

const noPosto = (lotacao: Lotacao | null): Lotacao | null =>
  lotacao?.postoId && lotacaoEmVigor(lotacao) ? lotacao : null

/** Uma linha no livro de cada um dos dois postos. */
function transferencia(antes: Lotacao, depois: Lotacao, hoje: Dia): Fato[] {
  const destino = (depois.postoNome !== antes.postoNome && depois.postoNome) || 'outro posto'
  const desde = desdeQuandoNoutroPosto(antes, depois) ?? hoje
  return [antes, depois].map(({ postoId }) => ({
    tipo: 'transferencia',
    postoId,
    postoOrigemId: antes.postoId,
    postoDestinoId: depois.postoId,
    detalhe: `de ${antes.postoNome || 'outro posto'} para ${destino}${desde && desde !== hoje ? `, desde ${diaBr(desde)}` : ''}`,
    ...(desde !== hoje && { desde }),
  }))
}

/** Ausente, nulo, texto vazio e lista vazia dizem o mesmo. */
const preenchido = (valor: unknown) => (valor === 0 || String(valor ?? '') ? valor : null)

function mudancaDaJornada(antes: Lotacao, depois: Lotacao): Fato[] {
  if (CAMPOS_DA_JORNADA.every(campo => iguais(preenchido(antes[campo]), preenchido(depois[campo])))) return []
  const antiga = descricaoDaJornada(antes)
  const nova = descricaoDaJornada(depois)
  const detalhe = antiga === nova ? `${nova}: mudaram os dias ou o intervalo` : `de ${antiga} para ${nova}`
  return [{ tipo: 'alteracao', postoId: depois.postoId, detalhe }]
}

/** A equipe toda lê o livro: nele vão as datas, nunca o motivo. */
function afastamentos(antes: Lotacao, depois: Lotacao): Fato[] {
  const fato = (periodo: PeriodoZerado): Fato => ({
    tipo: 'afastamento',
    postoId: depois.postoId,
    de: periodo.inicio,
    ate: periodo.fim ?? null,
    detalhe: rotuloDoPeriodo(periodo),
  })
  return (depois.escalaZerada ?? []).flatMap(periodo => {
    const [era, fica] = [antes.escalaZerada?.find(({ id }) => id === periodo.id), periodo].map(normalizarPeriodo)
    if (iguais(era, fica)) return []
    return fica ? fato(periodo) : { ...fato(periodo), desfazer: true }
  })
}

function fatos(antes: Lotacao | null, depois: Lotacao | null, hoje: Dia): Fato[] {
  if (!antes) return depois ? [{ tipo: 'acrescimo', postoId: depois.postoId, detalhe: descricaoDaJornada(depois) }] : []
  if (!depois) return [{ tipo: 'reducao', postoId: antes.postoId, detalhe: descricaoDaJornada(antes) }]
  return [
    ...(antes.postoId === depois.postoId ? [] : transferencia(antes, depois, hoje)),
    ...mudancaDaJornada(antes, depois),
    ...afastamentos(antes, depois),
  ]
}

/** Quem passa à reserva técnica, ou volta dela, e quem chega a um segundo posto também o faz numa data. */
function desdeQuando(antes: Lotacao | null, depois: Lotacao | null, hoje: Dia): Pick<MovimentoDoPosto, 'desde'> {
  if (!antes && depois?.noPostoDesde) return { desde: depois.noPostoDesde }
  if (!antes || !depois || !lotacaoEmVigor(antes) || !lotacaoEmVigor(depois) || !antes.postoId === !depois.postoId)
    return {}
  const desde = desdeQuandoNoutroPosto(antes, depois)
  return desde && desde !== hoje ? { desde } : {}
}

/** O que uma gravação em `escalas` escreve no livro dos postos. */
export const contarMovimentos: HistoricoDeColecao['contar'] = (mudanca, autor, agora) => {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as [Lotacao | null, Lotacao | null]
  const lotacao = depois ?? antes
  // Os dados de exemplo trazem o seu próprio livro, com as datas de quando cada um entrou.
  if (!lotacao || (lotacao.demo && !autor)) return null
  // O carimbo fica na lotação: só fala desta gravação se veio com ela.
  const carimbo = iguais(antes?.alteracaoDaEscala, depois?.alteracaoDaEscala) ? undefined : depois?.alteracaoDaEscala
  const hoje = diaNoFuso(agora)
  return fatos(noPosto(antes), noPosto(depois), hoje).map(fato => ({
    funcionarioId: lotacao.funcionarioId ?? '',
    funcionarioNome: lotacao.funcionarioNome ?? '',
    ...(lotacao.empresaDaPessoa && { empresaDaPessoa: lotacao.empresaDaPessoa }),
    em: new Date(agora).toISOString(),
    porNome: autor?.nome || carimbo?.porNome || null,
    motivo: carimbo?.motivo ?? null,
    loteEscalaId: carimbo?.loteId ?? null,
    ...(carimbo?.desfazer && { desfazer: true }),
    ...desdeQuando(antes, depois, hoje),
    ...fato,
  }))
}
