import { passouAOutro, SEMPRE, type ValeDesde } from '@nuvem/comum/anteriores'
import { Instante } from '@nuvem/comum/valores'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { naData } from '@/data/passado/passado'
import { lembrando } from '@/data/texto/lembrando'
import type { Lotacao, MudancaDePosto } from '../tipos'
import { livreDoOutroContrato } from './jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoEmVigor } from './lotacao'

export const SEM_FIM = '9999-12-31'

const comecoDoDia = lembrando((dia): Instante => Instante.deData(new Date(limitesDoPeriodo({ de: dia, ate: dia }).de)))

/**
 * A lotação sem os postos que só teve antes de existir: foi corrigida desde o começo. A primeira da pessoa também fala desses dias, porque
 * muitas vezes só se cadastra com a pessoa já no posto.
 */
export function semOsPostosDeAntes(lotacao: Lotacao, todas: readonly Lotacao[]): Lotacao {
  const criada = diaEmQueFoiCriada(lotacao)
  const vividos = lotacao.anteriores?.filter(({ ate }) => ate >= criada)
  const haOutraAntes = () =>
    todas.some(
      outra => outra.funcionarioId === lotacao.funcionarioId && outra !== lotacao && diaEmQueFoiCriada(outra) <= criada,
    )
  return vividos?.length === lotacao.anteriores?.length || !haOutraAntes()
    ? lotacao
    : { ...lotacao, anteriores: vividos }
}

/** O último dia em cada posto de que a pessoa já saiu, dentro do tempo em que a lotação valeu. */
function ultimosDias(lotacao: Lotacao, todas: readonly Lotacao[]): Dia[] {
  const acabou = diaEmQueFoiEncerrada(lotacao) || SEM_FIM
  const { anteriores = [] } = semOsPostosDeAntes(lotacao, todas)
  return anteriores.flatMap(({ campo, ate }) => (campo === 'postoId' && ate < acabou ? ate : []))
}

const comecadaEm = (desde: Dia) => ({ criadoEm: comecoDoDia(desde), noPostoDesde: undefined })

const acabadaEm = ({ id, alteracaoDaEscala }: Lotacao, ate: Dia): Partial<Lotacao> => ({
  id: `${id} até ${ate}`,
  status: 'Inativo',
  alteracaoDaEscala: { porUid: '', porNome: '', em: '', ...alteracaoDaEscala, encerradaEm: somarDias(ate, 1) },
})

/**
 * O segundo posto, quando se diz desde que dia também conta, só se registra a quem já estava noutro: se esse ainda não se tinha cadastrado
 * nesse dia, já valia na véspera.
 */
export function jaNoPrimeiroPosto(lotacoes: readonly Lotacao[]): readonly Lotacao[] {
  const segundos = agruparPor(
    lotacoes.filter(({ noPostoDesde }) => noPostoDesde),
    ({ funcionarioId }) => funcionarioId,
  )
  return lotacoes.map(lotacao => {
    const doSegundo = segundos.get(lotacao.funcionarioId)
    if (!doSegundo || lotacao.noPostoDesde) return lotacao
    const [criada, registrada] = [diaEmQueFoiCriada(lotacao), paraMs(lotacao.criadoEm) ?? 0]
    const [desde = SEM_FIM] = doSegundo
      .flatMap(({ noPostoDesde, criadoEm }) => ((paraMs(criadoEm) ?? 0) > registrada ? noPostoDesde! : []))
      .sort()
    // Na que se encerrou no dia em que se cadastrou, nenhum dia se viveu.
    if (desde > criada || diaEmQueFoiEncerrada(lotacao) === criada) return lotacao
    const houveAntes = lotacoes.some(
      outra =>
        outra.funcionarioId === lotacao.funcionarioId && !outra.noPostoDesde && diaEmQueFoiCriada(outra) < criada,
    )
    return houveAntes ? lotacao : { ...lotacao, ...comecadaEm(somarDias(desde, -1)) }
  })
}

/** A que se reabriu: uma encerrada então, e outra começada ao reabrir, e não antes. */
export function semOsDiasEncerrada(lotacao: Lotacao): Lotacao[] {
  const { encerradaEntre, ...aberta } = lotacao
  if (!encerradaEntre?.length) return [lotacao]
  const desde = (i: number) => i > 0 && { noPostoDesde: somarDias(encerradaEntre[i - 1]!.ate, 1) }
  return [
    ...encerradaEntre.map(({ de }, i): Lotacao => {
      // A que se encerrou no dia em que se cadastrou também fala dos dias de antes.
      const ate = [somarDias(de, -1), i ? '' : diaEmQueFoiCriada(lotacao)].sort().at(-1)!
      const anteriores = aberta.anteriores?.filter(anterior => anterior.ate < ate)
      return { ...naData(aberta, ate), anteriores, ...desde(i), ...acabadaEm(lotacao, ate) }
    }),
    { ...aberta, ...desde(encerradaEntre.length) },
  ]
}

function emTrechos(lotacao: Lotacao, _: number, todas: readonly Lotacao[]): Lotacao[] {
  const fins = ultimosDias(lotacao, todas)
  if (!fins.length) return [lotacao]
  return [...fins, SEM_FIM].map((ate, i): Lotacao => {
    const noDia = naData(lotacao, ate)
    const desde = i ? somarDias(fins[i - 1]!, 1) : ate < diaEmQueFoiCriada(lotacao) && ate
    return {
      ...noDia,
      // Sem posto, estava na reserva técnica.
      postoId: noDia.postoId ?? '',
      anteriores: undefined,
      ...(desde && comecadaEm(desde)),
      ...(ate < SEM_FIM && acabadaEm(lotacao, ate)),
    }
  })
}

/**
 * A lotação que mudou de posto vira uma encerrada e outra começada, como se a pessoa tivesse tido duas. Serve para
 * julgar, nunca para gravar; se ninguém mudou, é a própria lista.
 */
export const lotacoesVividas = (lotacoes: readonly Lotacao[]): readonly Lotacao[] =>
  lotacoes.some(
    ({ anteriores, encerradaEntre, noPostoDesde }) => anteriores?.length || encerradaEntre?.length || noPostoDesde,
  )
    ? jaNoPrimeiroPosto(lotacoes).flatMap(semOsDiasEncerrada).flatMap(emTrechos)
    : lotacoes

type EmAlgumPosto = Pick<Lotacao, 'postoId' | 'anteriores' | 'tipoJornada' | 'criadoEm' | 'noPostoDesde'>

const jaMudouDePosto = ({ anteriores }: Pick<Lotacao, 'anteriores'>): boolean =>
  !!anteriores?.some(({ campo }) => campo === 'postoId')

/**
 * Dar posto a quem está na reserva técnica é mudar. A quem não tem jornada, ou só hoje se cadastrou sem posto, é dizer onde já estava.
 */
export const passaAOutroPosto = (antes: EmAlgumPosto, novo: string | undefined, hoje: Dia): boolean =>
  passouAOutro(antes.postoId, novo) ||
  (!antes.postoId && !!novo && (jaMudouDePosto(antes) || (!!antes.tipoJornada && diaEmQueFoiCriada(antes) < hoje)))

/** O que vai na gravação que muda o posto: de quem já lá estava, sempre foi assim. */
export const valeDesdeNoPosto = <D extends ValeDesde | undefined>(
  antes: EmAlgumPosto,
  novo: string | undefined,
  aPartirDe: D,
  hoje: Dia,
): D | typeof SEMPRE => (!antes.postoId && novo && !passaAOutroPosto(antes, novo, hoje) ? SEMPRE : aPartirDe)

/**
 * Quem sai antes do dia em que se disse que mudaria de posto nunca chegou ao novo: a lotação acaba no do último dia, ou todos os de antes
 * passariam a ser do outro.
 */
export function postoAoSair(
  lotacao: Lotacao,
  encerradaEm: Dia | undefined,
): Partial<Pick<Lotacao, 'postoId' | 'postoNome'>> {
  const { postoId = '', postoNome = '' } = encerradaEm ? naData(lotacao, somarDias(encerradaEm, -1)) : lotacao
  return postoId === (lotacao.postoId ?? '') ? {} : { postoId, postoNome }
}

/** As mudanças de posto de um dia em diante: perde-as quem afinal saiu antes delas, e desfeita a saída voltam todas, pela ordem. */
export const mudancasDePosto = (lotacao: Lotacao, desde: Dia): MudancaDePosto[] =>
  (lotacao.anteriores ?? []).flatMap(({ campo, ate }) => {
    const valeDesde = somarDias(ate, 1)
    if (campo !== 'postoId' || valeDesde < desde) return []
    const { postoId = '', postoNome = '' } = naData(lotacao, valeDesde)
    return { postoId, postoNome, valeDesde }
  })

/** Desde que dia a gravação pôs a pessoa noutro posto; vazio, desde sempre, e nulo se não pôs. */
export function desdeQuandoNoutroPosto(antes: Lotacao, depois: Lotacao): Dia | null {
  const fins = [antes, depois].flatMap(({ anteriores = [] }) =>
    anteriores.flatMap(({ campo, ate }) => (campo === 'postoId' ? ate : [])),
  )
  const trechos = [...new Set([...fins, SEM_FIM])].sort()
  const passou = (era: string, agora: string): boolean =>
    passouAOutro(era, agora) || (!era && !!agora && [antes, depois].some(jaMudouDePosto))
  const primeiro = trechos.findIndex(fim => passou(naData(antes, fim).postoId, naData(depois, fim).postoId))
  if (primeiro < 0) return null
  return primeiro ? somarDias(trechos[primeiro - 1]!, 1) : ''
}

export interface Passagem {
  lotacao: Lotacao
  /** O dia em que chegou ao posto; `inicio`, desde quando se conta que lá está. */
  chegou: Dia
  inicio: Dia
  /** O dia em que já não está no posto. */
  fim: Dia
}

/**
 * Enquanto não estava em posto nenhum, vale o seguinte: muitas vezes a lotação só é cadastrada com a pessoa já nele. Menos quando se sabe
 * em que dia ela lá chegou.
 */
export function passagensDaPessoa(dela: readonly Lotacao[]): Passagem[] {
  const passagens = dela
    .map(lotacao => ({
      lotacao,
      chegou: diaEmQueFoiCriada(lotacao),
      fim: lotacaoEmVigor(lotacao) ? SEM_FIM : diaEmQueFoiEncerrada(lotacao),
    }))
    .filter(({ chegou, fim }) => chegou < fim)
  const ocupadaAte = ({ lotacao, chegou }: (typeof passagens)[number]) =>
    passagens.reduce(
      (ate, outra) => (outra.chegou < chegou && outra.fim > ate ? outra.fim : ate),
      livreDoOutroContrato(lotacao),
    )
  return passagens.map(passagem => ({
    ...passagem,
    inicio: passagem.lotacao.noPostoDesde || [passagem.chegou, ocupadaAte(passagem)].sort()[0]!,
  }))
}

const passagensDe = new WeakMap<readonly Lotacao[], ReadonlyMap<string, Passagem[]>>()

/** Quem estava no posto nesse dia, ainda que já tenha saído dele. `lotacoes` são todas, também as dos outros postos. */
export function lotadosNoDia(lotacoes: readonly Lotacao[], postoId: string, dia: Dia): Lotacao[] {
  const porPosto =
    passagensDe.get(lotacoes) ??
    agruparPor(
      [...agruparPor(lotacoesVividas(lotacoes), ({ funcionarioId }) => funcionarioId).values()].flatMap(
        passagensDaPessoa,
      ),
      ({ lotacao }) => lotacao.postoId,
    )
  passagensDe.set(lotacoes, porPosto)
  return (porPosto.get(postoId) ?? []).flatMap(({ lotacao, inicio, fim }) =>
    inicio <= dia && dia < fim ? lotacao : [],
  )
}
