/*
 * Maps decoded export records to import lines, one for one and in the same order. For each event
 * the nature is extracted first, then the type, because the type can depend on it and
 * deduzirIncidencias takes both. Doubts go to avisos and extra, so the event is still imported.
 */
import { PROGRAMA_DE_FORA } from '@/folha/programaDeFora'
import { deduzirIncidencias, lerMarca } from './deduzirIncidencias'
import type { RegistroExportado } from './lerExportacaoAlterdata'
import type { LinhaDeImportacao } from './tipos'

const TIPO_PELA_LETRA = new Map([
  ['A', '1'],
  ['D', '2'],
])

/**
 * Takes the first four digits in a row that start with 1 to 9: both 1207 and "01207" give "1207",
 * and null gives no nature.
 */
const natureza = (valor: unknown) => /[1-9]\d{3}/.exec(String(valor ?? ''))?.[0] ?? ''
const seTexto = (valor: unknown) => (typeof valor === 'string' ? valor : null)

function linhaDoEvento(evento: RegistroExportado, i: number): LinhaDeImportacao {
  const natRubr = natureza(evento.natureza_tributaria_rubrica)
  const dito = TIPO_PELA_LETRA.get(String(evento.sttipo).trim()) ?? ''
  // A 99xx nature overrides the letter A but not D: 9989 with A becomes type 3, and with D it
  // stays 2.
  const informativa = natRubr.startsWith('99') && dito !== '2'
  const tpRubr = informativa ? '3' : dito
  const especiais = [evento.nat_trib_primeira_parcela_13, evento.nat_trib_segunda_parcela_13, evento.nat_trib_ferias]
  // With a main nature of 1000, specials 5504, 5504 and 1000 leave just 5504.
  const outras = [...new Set(especiais.map(natureza))].filter(outra => outra && outra !== natRubr)

  const avisos: string[] = []
  if (informativa) avisos.push('Natureza 99xx: o tipo ficou "Informativa" — confirme.')
  if (!tpRubr) avisos.push(`O ${PROGRAMA_DE_FORA} não diz se é provento ou desconto — escolha na prévia.`)
  if (outras.length)
    avisos.push(
      `No ${PROGRAMA_DE_FORA} este evento usa outra natureza no 13º ou nas férias (${outras.join(', ')}): aqui entra só a natureza principal.`,
    )

  const marcas = {
    cp: lerMarca(evento.stcomputainss),
    irrf: lerMarca(evento.stcomputairrf),
    fgts: lerMarca(evento.stcomputafgts),
  }
  const { avisos: daDeducao, ...codigos } = deduzirIncidencias({ natRubr, tpRubr, ...marcas })
  const codRubr = String(evento.cdChamada ?? '').trim()
  const dscRubr = String(evento.NmEvento ?? '')
  // tipoIncerto is also true for the informative type, because that one was inferred here from the
  // nature.
  return {
    origem: `evento ${i + 1}`,
    dados: { codRubr, dscRubr, natRubr, tpRubr, ...codigos, observacao: null },
    avisos: [...avisos, ...daDeducao],
    extra: {
      usada: evento.evento_utilizado === true,
      ultimaUtilizacao: seTexto(evento.data_ultima_utilizacao),
      vaiAoEsocial: typeof evento.envia_para_esocial === 'boolean' ? evento.envia_para_esocial : null,
      tipoIncerto: informativa || !tpRubr,
      marcas,
      iniValid: seTexto(evento.data_inicio_validade_rubrica)?.slice(0, 7) ?? null,
    },
  }
}

export const rubricasDaExportacaoAlterdata = (registros: readonly RegistroExportado[]): LinhaDeImportacao[] =>
  registros.map(linhaDoEvento)
