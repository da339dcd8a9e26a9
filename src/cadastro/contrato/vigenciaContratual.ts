import type { ValorAnterior } from '@nuvem/comum/anteriores'
import type { NoDia } from '@nuvem/comum/colecoes'
import { ehMapa } from '@nuvem/comum/valores'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import { type FichaComEmpresas, naEmpresaDoMes } from './empresaDeOrigem'
import {
  type CampoDoContrato,
  camposDe,
  ehMotivoDaMudanca,
  type FichaDoContrato,
  MOTIVOS_DA_MUDANCA,
  type MotivoDaMudanca,
  normalizarTermo,
  ROTULOS_DO_CONTRATO,
  rotuloDoValorDoContrato,
  termoAtual,
  type ValorDoContrato,
} from './termos'
import type { MudancaDeContrato } from './tipos'

export type MudancaLida = MudancaDeContrato & { dtEf: Dia | null; motivo: MotivoDaMudanca }

function lerMudanca(guardada: MudancaDeContrato | null): MudancaLida | null {
  if (!guardada || !ehDiaIso(guardada.aPartirDe)) return null
  const { aPartirDe, dtEf, muda, antes, motivo, em } = guardada
  if (!ehMapa(muda) || !camposDe(muda).length) return null
  return {
    ...guardada,
    dtEf: ehDiaIso(dtEf) && dtEf < aPartirDe && muda.salarioCentavos !== undefined ? dtEf : null,
    antes: ehMapa(antes) ? antes : {},
    motivo: ehMotivoDaMudanca(motivo) ? motivo : 'outro',
    em: typeof em === 'string' ? em : '',
  }
}

/** Sem o que não se lê como mudança, da mais antiga para a mais nova; no mesmo dia vale a registrada por último. */
export function mudancasOrdenadas(lista: unknown): MudancaLida[] {
  if (!Array.isArray(lista)) return []
  const porDia = new Map<Dia, MudancaLida>()
  for (const mudanca of lista.map(lerMudanca))
    if (mudanca && mudanca.em >= (porDia.get(mudanca.aPartirDe)?.em ?? '')) porDia.set(mudanca.aPartirDe, mudanca)
  return [...porDia.values()].sort((a, b) => (a.aPartirDe < b.aPartirDe ? -1 : 1))
}

export const mexeEm = ({ muda }: MudancaDeContrato, campo: CampoDoContrato): boolean => muda[campo] !== undefined

export const mudancasDoCampo = (ficha: FichaDoContrato, campo: CampoDoContrato): MudancaLida[] =>
  mudancasOrdenadas(ficha.vigenciasContratuais).filter(mudanca => mexeEm(mudanca, campo))

/** Um aumento pode ser devido desde antes do dia em que foi registrado. */
export const valeDesde = ({ aPartirDe, dtEf }: MudancaLida, campo: CampoDoContrato): Dia =>
  (campo === 'salarioCentavos' && dtEf) || aPartirDe

export function valorNaData<C extends CampoDoContrato>(ficha: FichaDoContrato, campo: C, dia: Dia): ValorDoContrato<C> {
  const mudancas = mudancasDoCampo(ficha, campo)
  if (!mudancas[0] || !ehDiaIso(dia)) return termoAtual(ficha, campo)
  const emVigor = mudancas.findLast(mudanca => valeDesde(mudanca, campo) <= dia)
  return normalizarTermo(campo, (emVigor?.muda ?? mudancas[0].antes)[campo])
}

/** Os cargos que a pessoa já teve, para quem não pode ler o contrato dela. */
export const cargosAnteriores = (ficha: FichaDoContrato): ValorAnterior[] =>
  mudancasDoCampo(ficha, 'cargo').map(({ aPartirDe }) => {
    const ate = somarDias(aPartirDe, -1)
    return { campo: 'cargo', ate, valor: valorNaData(ficha, 'cargo', ate) }
  })

/** A ficha com o salário, o cargo e a jornada do dia. O resto fica como veio: a de um mês continua a ser a desse mês. */
export function contratoNaData<F extends FichaDoContrato>(ficha: F, dia: Dia): NoDia<F> {
  const mudancas = ehDiaIso(dia) ? mudancasOrdenadas(ficha.vigenciasContratuais) : []
  if (!mudancas.length) return ficha
  const mudou = (campo: CampoDoContrato) => mudancas.some(mudanca => mexeEm(mudanca, campo))
  return {
    ...ficha,
    ...(mudou('salarioCentavos') && { salarioCentavos: valorNaData(ficha, 'salarioCentavos', dia) ?? undefined }),
    ...(mudou('cargo') && { cargo: valorNaData(ficha, 'cargo', dia) }),
    ...(mudou('jornada') && { esocial: { ...ficha.esocial, jornada: valorNaData(ficha, 'jornada', dia) } }),
    vigenciasContratuais: [],
  }
}

/** A ficha como era no dia: o contrato, a empresa, o vínculo, os adicionais e os benefícios de então. */
export const fichaNaData = <F extends FichaDoContrato & FichaComEmpresas>(ficha: F, dia: Dia): NoDia<F> =>
  ehDiaIso(dia) ? contratoNaData(naEmpresaDoMes(naData(ficha, dia), dia.slice(0, 7)), dia) : ficha

export interface LinhaDoHistoricoDoContrato {
  aPartirDe: Dia
  dtEf: Dia | null
  motivo: string
  mudancas: { campo: CampoDoContrato; rotulo: string; de: string; para: string }[]
  por: string | null
  em: string
}

/** Da mais nova para a mais antiga, sem a readmissão que manteve tudo. */
export const historicoDoContrato = (ficha: FichaDoContrato): LinhaDoHistoricoDoContrato[] =>
  mudancasOrdenadas(ficha.vigenciasContratuais)
    .reverse()
    .map(({ aPartirDe, dtEf, motivo, motivoTexto, muda, antes, porNome, em }) => ({
      aPartirDe,
      dtEf,
      motivo: [MOTIVOS_DA_MUDANCA[motivo].rotulo, motivoTexto].filter(Boolean).join(' — '),
      mudancas: camposDe(muda)
        .map(campo => ({
          campo,
          rotulo: ROTULOS_DO_CONTRATO[campo],
          de: rotuloDoValorDoContrato(campo, antes[campo]),
          para: rotuloDoValorDoContrato(campo, muda[campo]),
        }))
        .filter(({ de, para }) => de !== para),
      por: porNome || null,
      em,
    }))
    .filter(({ mudancas }) => mudancas.length)
