/*
 * Turns one asset and a given moment into a list of alerts, each marked grave or atencao.
 * alertasDoAtivo works out how long ago the asset was seen and how far off its dates are, asks
 * small functions that answer an alert or null, and drops the empty answers at the end. Expiry
 * dates first go through vencimentosDoAtivo, which joins the asset's own dates to those the
 * context supplies. Nothing here reads the clock: the time comes in as agoraMs.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import type { Ativo } from '../tipos'
import { diasAte, diasDesde } from './diasDoBem'

export interface AlertaDoAtivo {
  id: string
  texto: string
  nivel: 'grave' | 'atencao'
}

export interface DataDoBem {
  rotulo: string
  data: string
}

export interface VencimentoDoAtivo extends DataDoBem {
  /** "garantia", "seguro", ou "campo" e a posição entre os campos do tipo. */
  id: string
}

export interface ContextoDosAlertas {
  agoraMs: number
  /**
   * Ids compared with posseId, which only counts when the holder is a person.
   */
  pessoasDesligadas: ReadonlySet<string>
  /** As datas da ficha técnica que vencem. */
  vencimentosDe: (ativo: Ativo) => readonly DataDoBem[]
}

const DIAS_DE_AVISO = 60
const DIAS_SEM_CONFERIR = 90
const DIAS_SEM_CONFERIR_DEMAIS = 180
const DIAS_NA_ASSISTENCIA = 30

export function vencimentosDoAtivo(
  ativo: Ativo,
  vencimentosDe: ContextoDosAlertas['vencimentosDe'],
): VencimentoDoAtivo[] {
  const { garantiaAte, seguroAte, fidelidadeAte } = ativo
  // The index k is taken before blank or invalid dates are dropped, so the second field stays
  // campo1 even when the first has no date. A date equal to fidelidadeAte is left out because
  // alertasDoAtivo raises its own alert for it.
  const doTipo = vencimentosDe(ativo).flatMap(({ rotulo, data }, k) =>
    ehDiaIso(data) && data !== fidelidadeAte ? [{ id: `campo${k}`, rotulo, data }] : [],
  )
  return [
    ...(garantiaAte ? [{ id: 'garantia', rotulo: 'Garantia', data: garantiaAte }] : []),
    ...(seguroAte ? [{ id: 'seguro', rotulo: 'Seguro', data: seguroAte }] : []),
    ...doTipo,
  ]
}

const alerta = (id: string, grave: boolean, texto: string): AlertaDoAtivo => ({
  id,
  texto,
  nivel: grave ? 'grave' : 'atencao',
})

const emDias = (n: number): string => `${n} dia(s)`

/**
 * A null semVer means no sighting to count from, and derivadoEm then decides which alert fits.
 * Otherwise 89 days give nothing, 90 give atencao and 180 give grave.
 */
function daConferencia({ derivadoEm }: Ativo, semVer: number | null): AlertaDoAtivo | null {
  if (semVer === null)
    return derivadoEm
      ? alerta('nunca-visto', false, 'Nunca foi conferido depois do cadastro')
      : alerta('sem-derivar', true, 'O servidor ainda não montou a ficha deste bem — ele não aparece em posto nenhum')
  if (semVer < DIAS_SEM_CONFERIR) return null
  return alerta('sem-ver', semVer >= DIAS_SEM_CONFERIR_DEMAIS, `Sem conferir há ${semVer} dias`)
}

/**
 * Accepts 0 to 60 days inclusive, so a date already past gives no alert through this test, unlike
 * in doVencimento.
 */
const perto = (dias: number | null): dias is number => dias !== null && dias >= 0 && dias <= DIAS_DE_AVISO

function doVencimento({ id, rotulo, data }: VencimentoDoAtivo, agoraMs: number): AlertaDoAtivo | null {
  // With 61 days left nothing is said; 60 gives a warning, 0 reads "vence hoje", and -3 becomes a
  // grave "vencido há 3 dia(s)".
  const dias = diasAte(data, agoraMs)
  if (dias === null || dias > DIAS_DE_AVISO) return null
  if (dias < 0) return alerta(`vence-${id}`, true, `${rotulo}: vencido há ${emDias(-dias)}`)
  return alerta(`vence-${id}`, false, `${rotulo}: vence ${dias === 0 ? 'hoje' : `em ${emDias(dias)}`}`)
}

function daPreventiva({ preventivaCadaDias, preventivaEm, criticidade }: Ativo, agoraMs: number): AlertaDoAtivo | null {
  if (!preventivaCadaDias || preventivaCadaDias <= 0) return null
  const dias = diasDesde(preventivaEm, agoraMs)
  if (dias === null) return alerta('preventiva-nunca', false, 'Preventiva prevista, mas nunca registrada')
  // With a 90-day cycle last done 100 days ago, atraso is 10 and the alert is atencao. It turns
  // grave once atraso passes 90, a whole further cycle, or from the first late day when
  // criticidade is A.
  const atraso = dias - preventivaCadaDias
  if (atraso <= 0) return null
  const grave = criticidade === 'A' || atraso > preventivaCadaDias
  return alerta('preventiva', grave, `Preventiva atrasada ${emDias(atraso)} (a cada ${preventivaCadaDias})`)
}

function doConserto({ valorAquisicaoCentavos: valor, custoManutencaoCentavos: custo }: Ativo): AlertaDoAtivo | null {
  // Starts at half the purchase value. A missing or zero value stops here, which also keeps the
  // division below from running on zero.
  if (!valor || !custo || custo < valor / 2) return null
  const porCento = Math.round((custo / valor) * 100)
  const texto = `Já custou ${porCento}% do valor de compra em conserto — avalie trocar`
  // Compares the rounded percentage, so 99.6% shows as 100% and is already grave.
  return alerta('conserto-caro', porCento >= 100, texto)
}

/** O que pede providência num bem, do mais grave de perder ao que só se avisa. */
export function alertasDoAtivo(ativo: Ativo, agoraMs: number, contexto: ContextoDosAlertas): AlertaDoAtivo[] {
  const { estado, posseTipo, posseId, posseNome, termoAssinado, vistoEm, garantiaAte, fidelidadeAte } = ativo
  if (estado === 'baixado') return []
  const comPessoa = posseTipo === 'pessoa'
  const semVer = diasDesde(vistoEm, agoraMs)
  const garantia = diasAte(garantiaAte, agoraMs)
  const fidelidade = diasAte(fidelidadeAte, agoraMs)
  // The warranty is removed here because it has its own entry below, which warns before the end
  // but stays silent afterwards.
  const vencimentos = vencimentosDoAtivo(ativo, contexto.vencimentosDe).filter(({ id }) => id !== 'garantia')
  const saiu = comPessoa && !!posseId && contexto.pessoasDesligadas.has(posseId)
  // Conditions that fail leave false or null in the array and the final filter removes them, so
  // the order written here is the order returned.
  return [
    estado === 'extraviado' && alerta('extraviado', true, 'Extraviado — sem baixa nem localização'),
    saiu && alerta('desligado', true, `Está com ${posseNome || 'alguém'}, que não está mais ativo`),
    comPessoa && termoAssinado !== true && alerta('sem-termo', false, 'Entregue sem termo assinado'),
    daConferencia(ativo, semVer),
    perto(garantia) && alerta('garantia', false, `Garantia vence em ${emDias(garantia)}`),
    ...vencimentos.map(vencimento => doVencimento(vencimento, agoraMs)),
    estado === 'manutencao' &&
      (semVer ?? 0) >= DIAS_NA_ASSISTENCIA &&
      alerta('manutencao-parada', false, `Na assistência há ${semVer} dias`),
    daPreventiva(ativo, agoraMs),
    doConserto(ativo),
    perto(fidelidade) && alerta('fidelidade', false, `Fidelidade termina em ${emDias(fidelidade)}`),
  ].filter(a => !!a)
}
