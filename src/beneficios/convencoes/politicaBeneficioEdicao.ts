/*
 * Holds the rules for changing the policy list: saving an edit, activating or discarding a draft,
 * and creating a company agreement from a convention. Each operation finds the policy by id and
 * returns either a new list or the reasons for refusal, so a refused request changes nothing.
 * Saving takes one of three paths: a draft is edited in place, an active policy with only
 * descriptive changes is corrected in place, and any other change to an active policy opens a new
 * version from a given day. Active policies are not deleted, because they explain the months in
 * which they applied.
 */
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import type { QuemRespondeu } from '@/cadastro/parametros'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { PoliticaBeneficio } from '../tipos'
import { camposMudados, DESCRITIVOS, descritivosMudados, mudancasDaPolitica, mudouAIdentidade } from './campos'
import { acharPolitica, idUnico, type Politicas, type Resultado, recusa, trocarNaLista } from './lista'
import { comDigitados, comEvento, procedenciaDa } from './procedencia'
import { comORascunho } from './rascunhos'
import { type ContextoDoRetroativo, previaDoRetroativo } from './retroativo'
import { validarPolitica } from './validarPolitica'

interface Alvo {
  politicas: Politicas
  id: string
  quem: QuemRespondeu
}

/**
 * `aPartirDe` matters only when the edit opens a version. Without `contexto` the retroactive
 * effect is not examined, so a caller that needs that check must send it.
 */
export interface Edicao {
  editada: PoliticaBeneficio
  aPartirDe?: Dia | null
  contexto?: ContextoDoRetroativo
  cienteDoRetroativo?: boolean
}

/**
 * What the three paths receive, already compared: `caminhos` lists the changed fields that call
 * for a new version, and `mudancas` holds the texts of every change, descriptive ones included.
 */
interface EdicaoEmCurso extends Alvo, Edicao {
  atual: PoliticaBeneficio
  caminhos: string[]
  mudancas: string[]
}

function porQueNaoEhVersao(atual: PoliticaBeneficio, editada: PoliticaBeneficio): string | null {
  const campos = mudouAIdentidade(atual, editada)
  if (campos.length)
    return `Isso é outra convenção (${campos.join(', ')} mudou): a versão nova mantém a categoria, a UF, os municípios e o instrumento — senão quem está hoje nela ficaria sem convenção a partir da data. Para outro lugar ou categoria, crie outra política; para o acordo de uma empresa, use "Acordo de empresa".`
  // Extending the end or leaving it open is allowed. Giving an end to a policy that had none
  // counts as shortening. ISO days compare correctly as strings.
  return editada.vigenteAte && (!atual.vigenteAte || editada.vigenteAte < atual.vigenteAte)
    ? `Encurtar o fim (${diaBr(atual.vigenteAte) || 'em diante'} → ${diaBr(editada.vigenteAte)}) deixaria os dias seguintes sem convenção. Para trocar de convenção, cadastre a nova (o motor passa para ela no dia em que ela começa).`
    : null
}

function editarRascunho({ politicas, atual, editada, quem, caminhos, mudancas }: EdicaoEmCurso): Resultado {
  const problemas = editada.situacao === 'ativa' ? validarPolitica(editada) : []
  if (problemas.length) return recusa(...problemas)
  const gravada = {
    ...editada,
    situacao: atual.situacao,
    procedencia: comDigitados(atual, caminhos, quem),
    historico: comEvento(atual, quem, 'editada', `rascunho editado por ${quem.porNome}: ${mudancas.join('; ')}`),
  }
  return { ok: true, politicas: trocarNaLista(politicas, atual, gravada), mudancas }
}

function corrigirTexto({ politicas, atual, editada, quem, mudancas }: EdicaoEmCurso): Resultado {
  if (!editada.nome.trim()) return recusa('Dê um nome à política.')
  const campos = descritivosMudados(atual, editada)
  const detalhe = `texto corrigido por ${quem.porNome} (nenhum número mudou): ${campos.map(campo => DESCRITIVOS[campo]).join(', ')}`
  // Starts from the current policy and copies just the descriptive fields that changed, so no
  // other value of the edited object gets in without a new version. A cleared field is stored as
  // null.
  const corrigida = {
    ...atual,
    ...Object.fromEntries(campos.map(campo => [campo, editada[campo] ?? null])),
    historico: comEvento(atual, quem, 'editada', detalhe),
  }
  return { ok: true, politicas: trocarNaLista(politicas, atual, corrigida), mudancas }
}

/**
 * Both the first and the last day of the policy are accepted as the start of the change. A block
 * from the preview stops the edit regardless, while warnings give way once `cienteDoRetroativo` is
 * set.
 */
function oQueImpedeODia({ atual, editada, contexto, cienteDoRetroativo }: EdicaoEmCurso, aPartirDe: Dia): string[] {
  if (aPartirDe < atual.vigenteDe)
    return [`A mudança não pode começar antes da própria convenção (${diaBr(atual.vigenteDe)}).`]
  if (atual.vigenteAte && aPartirDe > atual.vigenteAte)
    return [
      `A convenção termina em ${diaBr(atual.vigenteAte)} — uma mudança depois disso é uma convenção NOVA: crie outra política.`,
    ]
  if (!contexto) return []
  const { bloqueio, avisos } = previaDoRetroativo({ atual, editada, aPartirDe, contexto })
  if (bloqueio) return [bloqueio]
  return avisos.length && !cienteDoRetroativo ? [...avisos, 'Marque "estou ciente" para gravar mesmo assim.'] : []
}

/**
 * Keeps suffixes from piling up over successive versions: "x@YYYY-MM-DD" and "x@YYYY-MM-DD-2" both
 * go back to "x" before the new day is added.
 */
const semVersao = (id: string): string => id.replace(/@\d{4}-\d\d-\d\d(-\d+)?$/, '')

function abrirVersao(edicao: EdicaoEmCurso): Resultado {
  const { politicas, atual, editada, aPartirDe, quem, caminhos, mudancas } = edicao
  if (!ehDiaIso(aPartirDe))
    return recusa('Diga a partir de que dia a mudança vale (a versão de antes continua valendo até a véspera).')
  const impedem = oQueImpedeODia(edicao, aPartirDe)
  if (impedem.length) return recusa(...impedem)

  const id = idUnico(`${semVersao(atual.id)}@${aPartirDe}`, politicas)
  const desde = `a partir de ${diaBr(aPartirDe)}`
  const detalhe = `versão nova de "${atual.nome}" ${desde}, por ${quem.porNome}: ${mudancas.join('; ')}`
  // Built from the whole edited policy, then given its own id, start and links. Its history begins
  // again with one event, since the earlier events remain on the replaced version.
  const nova: PoliticaBeneficio = {
    ...editada,
    id,
    vigenteDe: aPartirDe,
    situacao: 'ativa',
    origem: 'manual',
    substitui: atual.id,
    substituidaPor: null,
    procedencia: comDigitados(atual, [...caminhos, 'vigenteDe'], quem),
    historico: comEvento({}, quem, 'nova-vigencia', detalhe),
  }
  // Runs on the finished version, after its id and start are set, and before the list is touched.
  const problemas = validarPolitica(nova)
  if (problemas.length) return recusa(...problemas)
  // The old version keeps its original `vigenteAte`. What marks its end is
  // `substituidaPor.aPartirDe`, so whoever looks for the policy of a day has to consider that
  // field.
  const velha = {
    ...atual,
    substituidaPor: { id, aPartirDe },
    historico: comEvento(atual, quem, 'substituida', `substituída ${desde} pela versão ${id} (${quem.porNome})`),
  }
  return { ok: true, politicas: trocarNaLista(politicas, atual, velha, nova), mudancas, idNovo: id }
}

export function salvarEdicaoDaPolitica(pedido: Alvo & Edicao): Resultado {
  const atual = acharPolitica(pedido.politicas, pedido.id)
  if (!atual) return recusa('A política não existe mais na lista — recarregue a tela.')
  const ativa = atual.situacao === 'ativa'
  // Without this, two versions could claim to replace the same one, and the first link would be
  // lost.
  if (ativa && atual.substituidaPor)
    return recusa(
      `Esta versão já foi substituída a partir de ${diaBr(atual.substituidaPor.aPartirDe)} — edite a versão mais nova.`,
    )
  // The id cannot be changed by an edit. In an active policy neither can the start, which moves
  // only through `aPartirDe`; a draft may have its start corrected freely.
  const editada = { ...pedido.editada, id: atual.id, ...(ativa && { vigenteDe: atual.vigenteDe }) }
  const outra = ativa && porQueNaoEhVersao(atual, editada)
  if (outra) return recusa(outra)

  const mudancas = [
    ...mudancasDaPolitica(atual, editada),
    ...descritivosMudados(atual, editada).map(campo => `${DESCRITIVOS[campo]} (cadastro)`),
  ]
  if (!mudancas.length) return recusa('Nada mudou.')
  const caminhos = camposMudados(atual, editada).map(({ caminho }) => caminho)
  const edicao = { ...pedido, atual, editada, caminhos, mudancas }
  if (!ativa) return editarRascunho(edicao)
  // No path in `caminhos` means that only descriptive fields changed, so what has already been
  // calculated still holds and no start day is asked for.
  return caminhos.length ? abrirVersao(edicao) : corrigirTexto(edicao)
}

export function ativarRascunho({ politicas, id, quem }: Alvo): Resultado {
  const rascunho = acharPolitica(politicas, id)
  if (!rascunho) return recusa('O rascunho não existe mais na lista — recarregue a tela.')
  if (rascunho.situacao === 'ativa') return recusa('Esta política já está em uso.')
  const problemas = validarPolitica(rascunho)
  if (problemas.length) return recusa(...problemas)
  const ativa: PoliticaBeneficio = {
    ...rascunho,
    situacao: 'ativa',
    procedencia: procedenciaDa(rascunho),
    historico: comEvento(rascunho, quem, 'ativada', `conferida no texto da convenção e ativada por ${quem.porNome}`),
  }
  return { ok: true, politicas: trocarNaLista(politicas, rascunho, ativa), mudancas: ['ativada'] }
}

export function descartarRascunho({ politicas, id }: Omit<Alvo, 'quem'>): Resultado {
  const rascunho = acharPolitica(politicas, id)
  if (!rascunho) return recusa('O rascunho não existe mais na lista.')
  return rascunho.situacao === 'ativa'
    ? recusa(
        'Política em uso não se apaga: ela explica os meses em que valeu. Crie uma versão nova a partir de um dia.',
      )
    : { ok: true, politicas: trocarNaLista(politicas, rascunho), mudancas: ['descartado'] }
}

interface PedidoDeAcordo extends Alvo {
  empresaIds: readonly string[]
  nomeDasEmpresas?: string
}

/**
 * Copies the convention into a new draft at the end of the list and leaves the convention as it
 * was. Registration, convention link and version links are cleared, since they belong to the
 * original, while values and dates are kept to be adjusted.
 */
export function criarAcordoDeEmpresa({ politicas, id, quem, nomeDasEmpresas, ...pedido }: PedidoDeAcordo): Resultado {
  const convencao = acharPolitica(politicas, id)
  if (!convencao) return recusa('A convenção não existe mais na lista.')
  if (convencao.instrumento === 'ACT') return recusa('Esta já é um acordo de empresa.')
  // Repeated and empty ids go out first, so the check below counts real choices.
  const empresaIds = [...new Set(pedido.empresaIds.filter(Boolean))]
  if (!empresaIds.length) return recusa('Escolha as empresas que assinaram o acordo.')

  const { nome, categoria } = convencao
  // Each inherited field says where it was copied from and keeps its earlier detail after the
  // dash.
  const copiadas = Object.entries(procedenciaDa(convencao)).map(([caminho, de]) => [
    caminho,
    { ...de, detalhe: `copiado de ${nome}${de.detalhe ? ` — ${de.detalhe}` : ''}` },
  ])
  const detalhe = `acordo criado a partir de "${nome}" por ${quem.porNome} — rascunho`
  const acordo: PoliticaBeneficio = {
    ...convencao,
    id: idUnico(`act-${id.split('@')[0]}-${empresaIds.join('-').slice(0, 40)}`, politicas),
    nome: `Acordo coletivo — ${nomeDasEmpresas || 'empresa'} (${NOMES_DAS_CATEGORIAS[categoria]})`,
    instrumento: 'ACT',
    empresaIds,
    convencaoId: null,
    registro: null,
    situacao: 'rascunho',
    origem: 'manual',
    substitui: null,
    substituidaPor: null,
    procedencia: Object.fromEntries(copiadas),
    observacoes: [
      `Cópia de "${nome}" para o ACORDO COLETIVO da empresa. Troque o que o acordo muda, escreva o registro e as cláusulas DO ACORDO e só então ative.`,
      'Quando ativo, o acordo vale só para quem é das empresas marcadas e prevalece sobre a convenção (CLT art. 620, redação da Lei 13.467/2017).',
    ],
    historico: comEvento({}, quem, 'acordo-criado', detalhe),
  }
  return comORascunho(politicas, acordo, 'acordo criado')
}
