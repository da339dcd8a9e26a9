import { iguais } from '@nuvem/comum/consulta'
import { validarValores, valoresParaTexto } from '../respostas'
import type { PerguntaDaImplantacao, RascunhoDaResposta, Valores } from '../tipos'

export interface OQueSeEscreve {
  rascunho: RascunhoDaResposta
  naoSei: boolean
  nota: string
}

type Partes = ReadonlyMap<string, Valores<string>>

/** Cada item, ou o que se respondeu de cada empresa. */
function partesDe(rascunho: RascunhoDaResposta): Partes {
  if (rascunho.forma === 'lista') return new Map(rascunho.itens.map(({ _id, valores }) => [_id, valores]))
  if (rascunho.forma === 'unica') return new Map([['', rascunho.valores]])
  return new Map(Object.entries(rascunho.porEmpresa).map(([id, valores]) => [id, valores ?? {}]))
}

function deVolta(forma: RascunhoDaResposta['forma'], partes: Partes): RascunhoDaResposta {
  if (forma === 'unica') return { forma, valores: partes.get('') ?? {} }
  if (forma === 'porEmpresa') return { forma, porEmpresa: Object.fromEntries(partes) }
  return { forma, itens: Array.from(partes, ([_id, valores]) => ({ _id, valores })) }
}

/**
 * Leva à versão salva o que se mudou aqui desde `base`: duas pessoas que preenchem a mesma lista não desfazem os itens uma
 * da outra. `disputada` diz que mexeram no mesmo; ali fica o que é `meu`.
 */
export function juntarRespostas(
  pergunta: PerguntaDaImplantacao,
  base: OQueSeEscreve,
  meu: OQueSeEscreve,
  salva: OQueSeEscreve,
): OQueSeEscreve & { disputada: boolean } {
  // O que se digitou com pontos e o que o servidor devolve sem eles é a mesma resposta.
  const comoSeGuarda = (valores: Valores<string> | undefined) => {
    const lidos = valores && validarValores(pergunta, valores)
    return lidos?.ok ? valoresParaTexto(pergunta, lidos.valores) : valores
  }
  const mesmos = (um: Valores<string> | undefined, outro: Valores<string> | undefined) =>
    iguais(um, outro) || iguais(comoSeGuarda(um), comoSeGuarda(outro))

  const daBase = partesDe(base.rascunho)
  const minhas = partesDe(meu.rascunho)
  const juntas = new Map(partesDe(salva.rascunho))
  const mudou = (chave: 'naoSei' | 'nota') => meu[chave] !== base[chave]
  let disputada = meu.naoSei !== salva.naoSei || (mudou('nota') && salva.nota !== base.nota && meu.nota !== salva.nota)
  for (const id of new Set([...daBase.keys(), ...minhas.keys()])) {
    const minha = minhas.get(id)
    const deles = juntas.get(id)
    if (mesmos(minha, daBase.get(id)) || mesmos(minha, deles)) continue
    if (!mesmos(deles, daBase.get(id))) disputada = true
    if (minha) juntas.set(id, minha)
    else juntas.delete(id)
  }
  return {
    rascunho: deVolta(meu.rascunho.forma, juntas),
    naoSei: mudou('naoSei') ? meu.naoSei : salva.naoSei,
    nota: mudou('nota') ? meu.nota : salva.nota,
    disputada,
  }
}
