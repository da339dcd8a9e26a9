import type { Dia } from '@/data/calendario/dias'
import type { EventoEsocial } from '@/esocial/tipos'
import { aCaminhoDoGoverno, type DiferencaDoContrato, diferencasDoContrato } from './corrigirMudanca'
import { conferirDataDaMudanca } from './registrarMudanca'
import { CAMPOS_DO_CONTRATO, camposDe, type FichaDoContrato, mesmoTermo, normalizarTermo, termoAtual } from './termos'
import type { TermosDoContrato } from './tipos'
import { mexeEm, mudancasDoCampo, mudancasOrdenadas } from './vigenciaContratual'

/** O que a proposta troca num termo que já tem mudança datada: a folha lê a lista, e ignoraria o valor posto só na ficha. */
export const diferencasNosDatados = (ficha: FichaDoContrato, proposta: TermosDoContrato): DiferencaDoContrato[] =>
  camposDe(proposta)
    .map(campo => ({ campo, de: termoAtual(ficha, campo), para: normalizarTermo(campo, proposta[campo]) }))
    .filter(({ campo, de, para }) => !mesmoTermo(campo, de, para) && mudancasDoCampo(ficha, campo).length > 0)

/** O que, numa edição da ficha, só se grava como mudança datada ou como correção. */
export function diferencasARegistrar(ficha: FichaDoContrato, proposta: TermosDoContrato): DiferencaDoContrato[] {
  const todas = [...diferencasDoContrato(ficha, proposta), ...diferencasNosDatados(ficha, proposta)]
  return CAMPOS_DO_CONTRATO.flatMap(campo => todas.find(diferenca => diferenca.campo === campo) ?? [])
}

function termosSeguemALista(antes: FichaDoContrato, depois: FichaDoContrato): boolean {
  return CAMPOS_DO_CONTRATO.every(campo => {
    const [era, ultima] = [antes, depois].map(ficha => mudancasDoCampo(ficha, campo).at(-1))
    const atual = termoAtual(depois, campo)
    const intocado =
      mesmoTermo(campo, atual, termoAtual(antes, campo)) && mesmoTermo(campo, era?.muda[campo], ultima?.muda[campo])
    const desfeita = !!era && !!ultima && ultima.aPartirDe < era.aPartirDe && mesmoTermo(campo, atual, era.antes[campo])
    return !ultima || intocado || desfeita || mesmoTermo(campo, atual, ultima.muda[campo])
  })
}

function datasNovasValem(antes: FichaDoContrato, depois: FichaDoContrato, hoje: Dia): boolean {
  const efeitos = new Map(mudancasOrdenadas(antes.vigenciasContratuais).map(({ aPartirDe, dtEf }) => [aPartirDe, dtEf]))
  const lista = mudancasOrdenadas(depois.vigenciasContratuais)
  return lista.every((mudanca, i) => {
    const { aPartirDe, dtEf, motivo } = mudanca
    if (efeitos.get(aPartirDe) === dtEf) return true
    const mexeNoSalario = mexeEm(mudanca, 'salarioCentavos')
    const efeito = { dtEf, mexeNoSalario, motivo, desdeOComeco: motivo === 'dissidio' }
    return i === lista.length - 1 && !conferirDataDaMudanca(depois, { aPartirDe, hoje }, efeito)
  })
}

/** A correção guarda o carimbo da mudança; quem registra de novo no mesmo dia deixa o seu. */
function diasCorrigidos(antes: FichaDoContrato, depois: FichaDoContrato): Dia[] {
  const eram = new Map(mudancasOrdenadas(antes.vigenciasContratuais).map(mudanca => [mudanca.aPartirDe, mudanca]))
  return mudancasOrdenadas(depois.vigenciasContratuais).flatMap(({ aPartirDe, em, muda }) => {
    const era = eram.get(aPartirDe)
    return era?.em === em && camposDe(era.muda).some(campo => !mesmoTermo(campo, era.muda[campo], muda[campo]))
      ? aPartirDe
      : []
  })
}

const esperaOGoverno = (dia: Dia, eventos: readonly EventoEsocial[]): boolean =>
  eventos.some(
    ({ codigo, situacao, entrada }) =>
      codigo === 'S-2206' && entrada?.dtAlteracao === dia && aCaminhoDoGoverno(situacao),
  )

/**
 * O que o servidor exige de quem regrava uma ficha: datas que a tela aceitaria, a ficha de acordo com a lista, e nenhuma
 * correção na mudança que o governo ainda não respondeu.
 */
export const contratoCoerente = (
  antes: FichaDoContrato,
  depois: FichaDoContrato,
  hoje: Dia,
  eventosDaPessoa: () => readonly EventoEsocial[],
): boolean =>
  termosSeguemALista(antes, depois) &&
  datasNovasValem(antes, depois, hoje) &&
  !diasCorrigidos(antes, depois).some(dia => esperaOGoverno(dia, eventosDaPessoa()))
