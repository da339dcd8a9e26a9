import { emailValido } from '@/data/texto/email'
import { camposDoTexto, camposMalEscritos, preencherCamposDoTexto } from '../campos/camposDoTexto'
import { celularNormalizado } from '../envelope/contatos'
import { chavesDaPessoa } from '../envelope/guarda'
import { pedidoDoEnvelope, type RascunhoDoEnvelope, signatarioDoPedido } from '../envelope/pedido'
import { nomeDe } from '../envelope/situacao'
import type { Capacidades } from '../enviar/pessoaDoEnvio'
import { frasesDosCanais, validarRascunho } from '../enviar/validarRascunho'
import { entreChaves } from '../modelos/camposDaFicha'
import type { PessoaDoEnvio } from '../tipos'
import type { DestinatarioEmMassa } from './destinatarios'

/** O que é igual em todos os documentos do lote; o título ainda com os campos por preencher. */
export type BaseDoLote = Omit<RascunhoDoEnvelope, 'arquivos' | 'pessoas' | 'campos'>

export interface ConferenciaDoDestinatario {
  chave: string
  rotulo: string
  ok: boolean
  problemas: string[]
  /** Os que preenchem o documento desta pessoa. */
  valores: Readonly<Record<string, string>>
  destinatario: DestinatarioEmMassa
}

interface Pedido {
  destinatarios: readonly DestinatarioEmMassa[]
  /** O que se preencheu uma vez, para todos. */
  livres: Readonly<Record<string, string>>
  /** O título e o corpo. */
  textos: readonly string[]
  base: BaseDoLote
  /** Quem assina todos os documentos. */
  fixos: readonly PessoaDoEnvio[]
  canaisDisponiveis: Capacidades
}

type Fonte = Readonly<Record<string, string>>

const valorEm = (fonte: Fonte, campo: string): string => (Object.hasOwn(fonte, campo) && fonte[campo]?.trim()) || ''

/** De cada campo, o da primeira fonte que o sabe. */
function valoresDosCampos(campos: readonly string[], fontes: readonly Fonte[]): Record<string, string> {
  const valores: Record<string, string> = {}
  for (const campo of campos)
    for (const fonte of fontes) {
      const valor = valorEm(fonte, campo)
      if (!valor) continue
      valores[campo] = valor
      break
    }
  return valores
}

const ENSAIO = [{ id: 'conferencia', nome: 'documento.pdf', caminho: 'conferencia' }]

/** Cada pessoa do lote, com tudo o que impede o documento dela de sair. */
export function conferirDestinatarios(pedido: Pedido): ConferenciaDoDestinatario[] {
  const { destinatarios, livres, textos, base, fixos, canaisDisponiveis } = pedido
  const citados = camposDoTexto(textos.join(' '))
  const malEscritos = camposMalEscritos(textos.join(' '))
  const donos = new Map<string, string>()

  return destinatarios.map(destinatario => {
    const { chave, rotulo, pessoa, extras, impedimento } = destinatario
    // O que o cadastro sabe vale mais que a planilha, e ela, mais que o que se escreveu para todos.
    const valores = valoresDosCampos(citados, [destinatario.valores, extras, livres])
    const faltas = citados.filter(campo => !Object.hasOwn(valores, campo)).map(campo => `faltou ${entreChaves(campo)}`)

    const semContato = !emailValido(pessoa.email) && !celularNormalizado(pessoa.celular)
    const daFicha = pessoa.origem === 'ficha'
    const contato = semContato ? [`sem e-mail nem celular válido${daFicha ? ' na ficha — complete a ficha' : ''}`] : []

    const chaves = chavesDaPessoa(pessoa)
    const dono = chaves.map(uma => donos.get(uma)).find(Boolean)
    if (!dono && !impedimento) for (const uma of chaves) donos.set(uma, rotulo)

    const rascunho = {
      ...base,
      titulo: preencherCamposDoTexto(base.titulo, valores).texto,
      arquivos: ENSAIO,
      pessoas: [pessoa, ...fixos],
      campos: [],
    }
    const ditoPeloContato = new Set(
      semContato ? frasesDosCanais(signatarioDoPedido(pessoa, base), canaisDisponiveis) : [],
    )
    const prefixo = `${nomeDe(pessoa)}: `
    const doEnvio = validarRascunho(pedidoDoEnvelope(rascunho), canaisDisponiveis)
      .filter(frase => !ditoPeloContato.has(frase))
      .map(frase => (frase.startsWith(prefixo) ? frase.slice(prefixo.length) : frase))

    const problemas = [
      ...new Set([
        ...(impedimento ? [impedimento] : []),
        ...malEscritos,
        ...faltas,
        ...contato,
        ...(dono ? [`repete ${dono} (a mesma pessoa não recebe dois documentos)`] : []),
        ...doEnvio,
      ]),
    ]
    return { chave, rotulo, ok: !problemas.length, problemas, valores, destinatario }
  })
}
