/*
 * Writes the sentence shown when a save fails. recusaDaTrava first decides whether the lock can be
 * the cause, then gerenciadosQueMudam compares the record before and after to name the fields, and
 * without such fields the general error message is used.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { travaDoContadorLigada } from '../gravacao/contador'
import {
  alcanceDoRegistro,
  alcancesDaCentral,
  caminhosDosCampos,
  camposGerenciados,
  rotularCampos,
} from './mapeamentos'

interface GravacaoRecusada {
  /** Completa "O servidor recusou …": "salvar a empresa". */
  oQue: string
  colecao: string
  doc?: string | null
  /**
   * Null for a record that did not exist yet: each field then counts as empty before.
   */
  antes: object | null
  depois: object
}

/**
 * Returns undefined where the path breaks, so walking down a missing map does not throw.
 */
const dentroDe = (mapa: unknown, nome: string) => (ehMapa(mapa) ? mapa[nome] : undefined)

function gerenciadosQueMudam({ colecao, doc = null, antes, depois }: GravacaoRecusada): string[] {
  const alcance = alcanceDoRegistro(colecao, doc)
  if (!alcance || !ehMapa(depois)) return []
  return caminhosDosCampos(camposGerenciados(colecao, alcancesDaCentral[alcance].doc)).filter(caminho => {
    const partes = caminho.split('.')
    const em = (registro: unknown) => partes.reduce(dentroDe, registro)
    // A field absent from the write, both as a dotted key and through its map, was not touched and
    // cannot be the reason.
    if (!Object.hasOwn(depois, caminho) && !Object.hasOwn(depois, partes[0]!)) return false
    const novo = Object.hasOwn(depois, caminho) ? depois[caminho] : em(depois)
    // Missing and null count as equal, so filling an absent field with null is not a change.
    return JSON.stringify(novo ?? null) !== JSON.stringify(em(antes) ?? null)
  })
}

/** A frase para uma gravação que falhou numa coleção em que o contador mantém campos. */
export function recusaDaTrava(erro: unknown, gravacao: GravacaoRecusada): string {
  // A denied permission can have other causes, so the lock must also be on.
  const pelaTrava = classeDoErro(erro) === 'permission-denied' && travaDoContadorLigada()
  const rotulos = rotularCampos(pelaTrava ? gerenciadosQueMudam(gravacao) : []).map(rotulo => `"${rotulo}"`)
  // The last label is set apart for the "e" of the sentence: three labels read "A", "B" e "C", and
  // a single one uses the singular.
  const ultimo = rotulos.pop()
  if (!ultimo) return mensagemDeErro(erro, gravacao.oQue)
  const [campos, mudam, deixe] = rotulos.length
    ? [`os campos ${rotulos.join(', ')} e ${ultimo} são preenchidos`, 'mudam', 'esses campos como estavam']
    : [`o campo ${ultimo} é preenchido`, 'muda', 'esse campo como estava']
  return `O servidor recusou ${gravacao.oQue}: ${campos} pelo contador na ${NOME_DA_CENTRAL_CONTABIL} e não ${mudam} por esta tela. Deixe ${deixe} e salve de novo; para mudar o valor, fale com o contador responsável pela empresa.`
}
