import { bancoDeDados, gravarDocumento, horaDoServidor, type Lote, novoLote } from '@nuvem/cliente/banco'
import type { ComValeDesde } from '@nuvem/comum/anteriores'
import type { CamposDe, LugarDe, PartesDe } from '@nuvem/comum/colecoes'
import { temDocumentoChave, tocaEmChave } from '../chaves/catalogo'
import { reservarChavesEGravar } from '../chaves/reservas'
import { docDoAmbiente, novoDocumento } from '../leituras/referencias'
import { AUSENCIAS, DETALHES_DAS_AUSENCIAS, gravarAusencia } from './ausencias'
import { protegerCamposDoContador } from './contador'
import { CONTA, camposExtrasDaColecao, semIndefinidos } from './dados'
import { lerVersaoAnterior } from './leituraAnterior'
import { type ItemDoLote, juntarItem } from './lote'
import { comoSeViam } from './mudancasDaEdicao'

const juntarTodos = (itens: readonly ItemDoLote[]) => (lote: Lote) => {
  for (const item of itens) juntarItem(lote, item)
}

/**
 * Cria um registro e devolve o id, feito neste aparelho. `aoGuardar` o recebe antes, com a gravação já na fila: é a hora
 * de gravar o que pertence ao registro, que sem sinal espera com ele e, recusado ele, não entra.
 */
export async function addItem<Nome extends string>(
  colecao: Nome,
  dados: CamposDe<Nome>,
  aoGuardar?: (id: string) => void,
): Promise<string> {
  const { id } = novoDocumento(colecao)
  await criarComId(colecao, id, dados, aoGuardar)
  return id
}

/**
 * Com um id que `novoDocumento` fez: quem chama já o tem enquanto espera pelo servidor. `junto` entra no mesmo commit, ou
 * nada entra.
 */
export async function criarComId<Nome extends string, Junto extends string = never>(
  colecao: Nome,
  id: string,
  dados: CamposDe<Nome>,
  aoGuardar?: (id: string) => void,
  junto: readonly ItemDoLote<Junto>[] = [],
): Promise<void> {
  const guardados = await protegerCamposDoContador(colecao, null, 'criar', dados)
  const gravados = { ...guardados, ...camposExtrasDaColecao(colecao) }
  const juntarAoLote = juntarTodos(junto)
  if (colecao === AUSENCIAS) {
    await gravarAusencia('criar', id, guardados)
    aoGuardar?.(id)
  } else if (temDocumentoChave(colecao))
    await reservarChavesEGravar({
      colecao,
      id,
      antes: null,
      depois: gravados,
      modo: 'criar',
      aoGuardar,
      juntarAoLote,
    })
  else {
    const ref = docDoAmbiente<string>(colecao, id)
    const agora = horaDoServidor()
    const campos = { ...semIndefinidos(gravados), criadoEm: agora, atualizadoEm: agora }
    const lote = novoLote(bancoDeDados).gravar(ref, campos, CONTA).fazNascer(ref, aoGuardar)
    juntarAoLote(lote)
    await lote.confirmar()
  }
}

/** Junta os campos ao registro, criando-o se ainda não existe. */
export async function setItem<Nome extends string, Id extends string = string>(
  colecao: Nome,
  id: Id,
  dados: CamposDe<LugarDe<Nome, Id>>,
): Promise<void> {
  const guardados = await protegerCamposDoContador(colecao, id, 'mesclar', dados)
  const gravados = { ...guardados, ...camposExtrasDaColecao(colecao) }
  if (colecao === AUSENCIAS) return gravarAusencia('mesclar', id, guardados)
  if (temDocumentoChave(colecao)) {
    const antes = await lerVersaoAnterior(colecao, id)
    if (!antes || tocaEmChave(colecao, guardados))
      return reservarChavesEGravar({ colecao, id, antes, depois: gravados, modo: antes ? 'mesclar' : 'criar' })
  }
  const campos = { ...semIndefinidos(gravados), atualizadoEm: horaDoServidor() }
  await gravarDocumento(docDoAmbiente<string>(colecao, id), campos, { merge: true, ...CONTA })
}

/**
 * Muda só estes campos de um registro que existe; "endereco.cidade" alcança dentro de um mapa. `vistos` são os campos como a
 * pessoa os via: com eles, o que um colega mudou sem ela ver fica campo a campo. Onde os campos só valem juntos, como na
 * lotação, não se diz. `junto` entra no mesmo commit, ou nada entra.
 */
export async function updateItem<Nome extends string, Junto extends string = never, Id extends string = string>(
  colecao: Nome,
  id: Id,
  patch: PartesDe<LugarDe<Nome, Id>>,
  vistos: object | null = null,
  junto: readonly ItemDoLote<Junto>[] = [],
): Promise<void> {
  const guardados = await protegerCamposDoContador(colecao, id, 'atualizar', patch)
  if (colecao === AUSENCIAS) await gravarAusencia('atualizar', id, guardados)
  else if (tocaEmChave(colecao, guardados))
    await reservarChavesEGravar({
      colecao,
      id,
      antes: await lerVersaoAnterior(colecao, id),
      depois: guardados,
      modo: 'atualizar',
      juntarAoLote: juntarTodos(junto),
    })
  else {
    const viu = vistos && (patch as ComValeDesde<object>).valeDesde ? { viu: comoSeViam(patch, vistos) } : {}
    const campos = { ...semIndefinidos(guardados), ...viu, atualizadoEm: horaDoServidor() }
    const lote = novoLote(bancoDeDados).atualizar(docDoAmbiente<string>(colecao, id), campos, CONTA)
    juntarTodos(junto)(lote)
    await lote.confirmar()
  }
}

export async function deleteItem(colecao: string, id: string): Promise<void> {
  if (temDocumentoChave(colecao))
    await reservarChavesEGravar({
      colecao,
      id,
      antes: await lerVersaoAnterior(colecao, id),
      depois: null,
      modo: 'excluir',
    })
  else {
    const lote = novoLote(bancoDeDados).apagar(docDoAmbiente(colecao, id), CONTA)
    // O motivo diz da saúde da pessoa: não fica para trás quando a ausência some.
    if (colecao === AUSENCIAS) lote.apagar(docDoAmbiente(DETALHES_DAS_AUSENCIAS, id))
    await lote.confirmar()
  }
}
