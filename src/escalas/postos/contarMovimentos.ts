import type { HistoricoDeColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { decodificar, type Instante } from '@nuvem/comum/valores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { normalizarPeriodo, rotuloDoPeriodo } from '../jornada/escalaZerada'
import { CAMPOS_DA_JORNADA } from '../jornada/jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoEmVigor } from '../jornada/lotacao'
import { desdeQuandoNoutroPosto, lotacoesVividas, mudancasDePosto } from '../jornada/lotacoesVividas'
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

/** Desfeita logo a saída, nenhum dia ficou fora do posto; reaberta mais tarde, a lotação só volta depois deles. */
function diaEmQueVoltou(antes: Lotacao, depois: Lotacao): Dia {
  const saiu = diaEmQueFoiEncerrada(antes)
  const fora = depois.encerradaEntre?.at(-1)
  // Desfeito um lote que dizia uma saída de dias antes dele, esses dias voltam a ser do posto.
  if (fora && fora.de <= saiu && !iguais(fora, antes.encerradaEntre?.at(-1))) return somarDias(fora.ate, 1)
  const semSair = { ...depois, encerradaEntre: antes.encerradaEntre, criadoEm: decodificar<Instante>(depois.criadoEm) }
  const chegou = diaEmQueFoiCriada(lotacoesVividas([semSair]).at(-1)!)
  return saiu && [saiu, chegou].sort().at(-1)!
}

/** O dia de que vale uma entrada ou uma saída que só depois se registrou. */
function desdeQuando(antes: Lotacao | null, depois: Lotacao | null, encerradaEm?: Dia): Dia | null | undefined {
  if (!antes) return depois?.noPostoDesde
  if (!depois) return null
  if (!lotacaoEmVigor(depois)) return lotacaoEmVigor(antes) ? encerradaEm : null
  if (!lotacaoEmVigor(antes)) return diaEmQueVoltou(antes, depois)
  // Quem passa à reserva técnica, ou volta dela.
  return !antes.postoId === !depois.postoId ? null : desdeQuandoNoutroPosto(antes, depois)
}

type Passo = readonly [antes: Lotacao | null, depois: Lotacao | null, encerradaEm?: Dia]

/** Como a lotação estava num dia, e depois de cada mudança de posto que lhe veio a seguir. */
const emCadaPosto = (lotacao: Lotacao, desde: Dia): Lotacao[] =>
  [desde, ...mudancasDePosto(lotacao, somarDias(desde, 1)).map(({ valeDesde }) => valeDesde)].map(dia => ({
    ...naData(lotacao, dia),
    anteriores: lotacao.anteriores?.filter(({ ate }) => ate < dia),
  }))

/** Quem saiu antes do dia em que mudaria de posto acaba no que então tinha: desfazem-se primeiro as mudanças, da última à primeira. */
function passosDaSaida(antes: Lotacao, depois: Lotacao, encerradaEm: Dia): Passo[] {
  const eram = emCadaPosto(antes, somarDias(encerradaEm, -1)).reverse()
  return eram.map((era, i) => [era, eram[i + 1] ?? depois, encerradaEm])
}

/** Quem volta chega ao posto que tinha, e só depois muda; os dias em que ninguém a esperava, se só vieram depois dele, contam-se no fim. */
function passosDaVolta(antes: Lotacao, depois: Lotacao): Passo[] {
  const { encerradaEntre } = antes
  const saiu = diaEmQueFoiEncerrada(antes)
  const fora = iguais(depois.encerradaEntre, encerradaEntre) ? undefined : depois.encerradaEntre?.at(-1)
  const voltouAntes = !!fora && fora.de > saiu
  const semSair = voltouAntes ? { ...depois, encerradaEntre } : depois
  const voltas = emCadaPosto(semSair, fora && !voltouAntes ? fora.ate : somarDias(saiu, -1))
  const passos = voltas.map((volta, i): Passo => [voltas[i - 1] ?? antes, volta])
  if (!voltouAntes) return passos
  const carimbo = { porUid: '', porNome: '', em: '', ...depois.alteracaoDaEscala, encerradaEm: fora.de }
  const encerrada: Lotacao = { ...semSair, status: 'Inativo', alteracaoDaEscala: carimbo }
  return [...passos, [semSair, encerrada, fora.de], [encerrada, depois]]
}

function passos(antes: Lotacao | null, depois: Lotacao | null, encerradaEm?: Dia): Passo[] {
  const [estava, esta] = [antes, depois].map(lotacao => !!lotacao && lotacaoEmVigor(lotacao))
  if (antes && depois && estava && !esta && encerradaEm) return passosDaSaida(antes, depois, encerradaEm)
  if (antes && depois && !estava && esta && diaEmQueFoiEncerrada(antes)) return passosDaVolta(antes, depois)
  return [[antes, depois, encerradaEm]]
}

/** Com o cliente do posto em que está, que o servidor lhe põe. */
type LotacaoGuardada = Lotacao & { clienteDoPostoId?: string }

/** O que uma gravação em `escalas` escreve no livro dos postos. */
export const contarMovimentos: HistoricoDeColecao['contar'] = (mudanca, autor, agora) => {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as [LotacaoGuardada | null, LotacaoGuardada | null]
  const lotacao = depois ?? antes
  // Os dados de exemplo trazem o seu próprio livro, com as datas de quando cada um entrou.
  if (!lotacao || (lotacao.demo && !autor)) return null
  // O carimbo fica na lotação: só fala desta gravação se veio com ela.
  const carimbo = iguais(antes?.alteracaoDaEscala, depois?.alteracaoDaEscala) ? undefined : depois?.alteracaoDaEscala
  const hoje = diaNoFuso(agora)
  const doCliente = ({ postoId }: Fato) => {
    const clienteDoPostoId = [depois, antes].find(um => um?.postoId === postoId)?.clienteDoPostoId
    return clienteDoPostoId && { clienteDoPostoId }
  }
  const movimento = (fato: Fato, desde: Dia | null | undefined, ordem: number) => ({
    funcionarioId: lotacao.funcionarioId ?? '',
    funcionarioNome: lotacao.funcionarioNome ?? '',
    // O livro escreve-se depois de cada registro ter herdado os seus donos: sem eles, esta linha seria de todos.
    ...(lotacao.empresaDaPessoa && { empresaDaPessoa: lotacao.empresaDaPessoa }),
    ...doCliente(fato),
    // Quem lê o livro segue a hora: o segundo passo é o que vale.
    em: new Date(agora + ordem).toISOString(),
    porNome: autor?.nome || carimbo?.porNome || null,
    motivo: carimbo?.motivo ?? null,
    loteEscalaId: carimbo?.loteId ?? null,
    ...(carimbo?.desfazer && { desfazer: true }),
    ...(desde && { desde }),
    ...fato,
  })
  return passos(antes, depois, carimbo?.encerradaEm).flatMap(([era, fica, encerradaEm], ordem) => {
    const desde = desdeQuando(era, fica, encerradaEm)
    // Quem hoje entra ou muda, fá-lo à hora a que se registra; de quem teve ontem o último dia, hoje não é hora nenhuma.
    const aEstaHora = desde === hoje && !(fica && !lotacaoEmVigor(fica))
    return fatos(noPosto(era), noPosto(fica), hoje).map(fato => movimento(fato, aEstaHora ? null : desde, ordem))
  })
}
