import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { camposDoFim, estaViva, type MotivoDeEncerramento } from '../cobranca'
import type { ReguaDoGestor } from '../reguas'
import type { CobrancaDoGestor } from '../tipos'
import { type Achado, type ItemAchado, reunirAchado } from './achados'

/** Uma cobrança guarda os primeiros; o resto, só quantos são. */
const ITENS_NA_COBRANCA = 20

type Guardada = Omit<CobrancaDoGestor, 'id'>

/** O que a rodada sabe de uma pessoa e de uma régua. */
export interface Devida {
  regua: ReguaDoGestor
  uid: string
  achado: Achado
}

export interface Rodada {
  hoje: Dia
  agora: string
  /** As cobranças abertas e dispensadas do setor. */
  vivas: readonly CobrancaDoGestor[]
  devidas: readonly Devida[]
  /** As réguas cuja fonte se pôde ler: das outras, nada muda. */
  lidas: ReadonlySet<string>
  desligadas: ReadonlySet<string>
  /** O que esta pessoa acha nesta régua, ainda que não seja ela a cobrada; nulo se não a pode ver. */
  achaAlgo: (reguaId: string, uid: string) => boolean | null
  /** Em que régua do setor está agora cada registro. */
  reguasDoRegistro: ReadonlyMap<string, ReadonlySet<string>>
  /** Os registros que continuam por resolver, e já não se cobram. */
  foraDaJanela: ReadonlySet<string>
}

export interface Acerto {
  abrir: Guardada[]
  atualizar: { id: string; campos: Partial<Guardada> }[]
  fechar: { id: string; campos: Partial<Guardada> }[]
}

const chaveDe = (reguaId: string, uid: string) => `${reguaId}/${uid}`

function camposDa({ regua, achado }: Devida, hoje: Dia, agora: string, desdeAntes: Dia = hoje) {
  const { itens, gravidade, valorCentavos } = achado
  const desde = achado.desde ?? desdeAntes
  const [primeiro] = itens
  const resumo = itens.length === 1 ? primeiro!.texto : `${achado.quantos} a resolver. ${primeiro!.texto}`
  return {
    gravidade,
    rotulo: regua.rotulo,
    frase: `${desde < hoje ? `Pendente desde ${diaBr(desde)}: ` : ''}${regua.rotulo}: ${resumo}`,
    itens: itens.slice(0, ITENS_NA_COBRANCA).map(({ texto, chave }) => ({ texto, ...(chave && { chave }) })),
    maisItens: Math.max(0, itens.length - ITENS_NA_COBRANCA),
    valorCentavos,
    desde,
    diasEmAberto: Math.max(0, diasEntre(desde, hoje) ?? 0),
    atualizadaEm: agora,
    destino: regua.destino,
  } satisfies Partial<Guardada>
}

/** Aonde foi parar aquilo de que a cobrança fala. */
function motivoDeSumir({ reguaId, itens }: CobrancaDoGestor, rodada: Rodada): MotivoDeEncerramento {
  const reguas = itens.flatMap(({ chave }) => rodada.reguasDoRegistro.get(chave ?? '') ?? [])
  if (reguas.some(atuais => !atuais.has(reguaId))) return 'mudou-de-regua'
  // Continua por resolver, e esta pessoa já não o alcança: não foi ela que o resolveu.
  if (reguas.length) {
    const chaves = new Set(itens.map(({ chave }) => chave))
    const eDeOutra = ({ regua, achado }: Devida) =>
      regua.id === reguaId && achado.itens.some(({ chave }) => chave && chaves.has(chave))
    return rodada.devidas.some(eDeOutra) ? 'outro-responsavel' : 'perdeu-acesso'
  }
  return itens.some(({ chave = '' }) => rodada.foraDaJanela.has(chave)) ? 'saiu-da-janela' : 'regua-nao-acha-mais'
}

function motivoDoFim(cobranca: CobrancaDoGestor, rodada: Rodada): MotivoDeEncerramento {
  const { reguaId, destinatarioUid } = cobranca
  if (rodada.desligadas.has(reguaId)) return 'regra-desligada'
  const acha = rodada.achaAlgo(reguaId, destinatarioUid)
  if (acha === null) return 'perdeu-acesso'
  return acha ? 'outro-responsavel' : motivoDeSumir(cobranca, rodada)
}

/** Do que se acha agora, o que já estava nesta cobrança, ou pode estar: nem tudo diz de que registro fala. */
function oQueContinua(
  { itens, maisItens, dispensadaEm }: CobrancaDoGestor,
  achados: readonly ItemAchado[],
): readonly ItemAchado[] {
  const chaves = new Set(itens.map(({ chave }) => chave))
  const semTodasAsChaves = !!maisItens || chaves.has(undefined)
  const dispensada = diaNoFuso(paraISO(dispensadaEm))
  return achados.filter(
    ({ chave, desde }) =>
      !chave || chaves.has(chave) || (semTodasAsChaves && !(dispensada && desde && desde > dispensada)),
  )
}

/**
 * Uma cobrança aberta por régua e pessoa. A dispensada continua dispensada até sumir aquilo de que fala; o que aparecer
 * depois, ou voltar, é outra.
 */
export function acertarCobrancas(rodada: Rodada): Acerto {
  const { hoje, agora, lidas, desligadas } = rodada
  const devidas = new Map(rodada.devidas.map(devida => [chaveDe(devida.regua.id, devida.uid), devida]))
  const vivas = agruparPor(rodada.vivas.filter(estaViva), ({ reguaId, destinatarioUid }) =>
    chaveDe(reguaId, destinatarioUid),
  )
  const acerto: Acerto = { abrir: [], atualizar: [], fechar: [] }
  const fechar = ({ id }: CobrancaDoGestor, motivo: MotivoDeEncerramento) =>
    acerto.fechar.push({ id, campos: camposDoFim(motivo, agora) })

  for (const [chave, dela] of vivas) {
    if (devidas.has(chave)) continue
    const [cobranca] = dela
    if (lidas.has(cobranca!.reguaId) || desligadas.has(cobranca!.reguaId))
      for (const uma of dela) fechar(uma, motivoDoFim(uma, rodada))
  }
  for (const [chave, devida] of devidas) {
    let porCobrar: readonly ItemAchado[] = devida.achado.itens
    let cobrada = false
    // As dispensadas primeiro: o que elas calam não se cobra outra vez.
    const dela = (vivas.get(chave) ?? []).toSorted(
      (a, b) => Number(a.situacao === 'aberta') - Number(b.situacao === 'aberta'),
    )
    for (const cobranca of dela) {
      const aberta = cobranca.situacao === 'aberta'
      const continua = oQueContinua(cobranca, porCobrar)
      if (cobrada) fechar(cobranca, 'duplicada')
      else if (!continua.length) fechar(cobranca, motivoDeSumir(cobranca, rodada))
      else {
        const itens = aberta ? porCobrar : continua
        const campos = camposDa({ ...devida, achado: reunirAchado(itens) }, hoje, agora, cobranca.desde)
        acerto.atualizar.push({ id: cobranca.id, campos })
        const ditos = new Set(itens)
        porCobrar = porCobrar.filter(item => !ditos.has(item))
        cobrada = aberta
      }
    }
    if (porCobrar.length)
      acerto.abrir.push({
        ...camposDa({ ...devida, achado: reunirAchado(porCobrar) }, hoje, agora),
        setor: devida.regua.setor,
        reguaId: devida.regua.id,
        situacao: 'aberta',
        destinatarioUid: devida.uid,
      })
  }
  return acerto
}
