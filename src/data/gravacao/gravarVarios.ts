import {
  bancoDeDados,
  consulta,
  idDoDocumento,
  lerConsulta,
  novoLote,
  onde,
  type Restricao,
} from '@nuvem/cliente/banco'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { lerAtorAtual } from '@/sessao/atual'
import { classeDoErro } from '@/sessao/erros/classes'
import {
  camposChave,
  chavesDoRegistro,
  colecaoDasReservas,
  formasEscritas,
  registroDaReserva,
  tocaEmChave,
} from '../chaves/catalogo'
import { ehChaveDuplicada } from '../chaves/duplicada'
import { juntarRegistro, reservaDe, reservarChavesEGravar } from '../chaves/reservas'
import { consultaDaPessoa } from '../leituras/portao'
import { colecaoDoAmbiente, novoDocumento } from '../leituras/referencias'
import { assumirRecusa } from '../offline/pendencias'
import { protegerCamposDoContador } from './contador'
import { camposExtrasDaColecao } from './dados'
import { updateItem } from './itens'
import { lerVersoesAnteriores } from './leituraAnterior'

/** Um registro novo, ou as mudanças de um que existe. */
export interface ItemDaLeva<Nome extends string = string> {
  id?: string
  /** O que nasce com o id que se diz; se já existe, é recusado, e `jaEntrou` di-lo. */
  novo?: boolean
  dados: PartesDe<Nome>
}

interface Alvo {
  id: string
  novo: boolean
  dados: object
}

async function lerMuitos(colecao: string, restricao: Restricao) {
  const ator = lerAtorAtual()
  const lidos = await lerConsulta(
    ator ? consultaDaPessoa(ator, colecao, restricao) : consulta(colecaoDoAmbiente(colecao), restricao),
  )
  return lidos.docs
}

/** Os novos cujas chaves ninguém tem, com reserva ou sem. */
async function comChaveLivre(colecao: string, novos: readonly Alvo[]): Promise<Alvo[]> {
  const chavesDe = ({ dados }: Alvo) => chavesDoRegistro(colecao, dados)
  const chaves = novos.flatMap(chavesDe)
  if (!chaves.length) return [...novos]
  const reservas = chaves.map(chave => reservaDe(colecao, chave).id)
  const ids = onde(idDoDocumento(), 'in', reservas)
  const [reservadas, ...donos] = await Promise.all([
    lerConsulta(consulta(colecaoDoAmbiente(colecaoDasReservas(colecao)), ids)),
    ...camposChave(colecao).map(({ campo }) => lerMuitos(colecao, onde(campo, 'in', chaves.flatMap(formasEscritas)))),
  ])
  const tomadas = new Set([
    ...reservadas.docs.map(({ id }) => id),
    ...donos.flat().flatMap(doc => chavesDoRegistro(colecao, doc.data()).map(chave => reservaDe(colecao, chave).id)),
  ])
  return novos.filter(novo => !chavesDe(novo).some(chave => tomadas.has(reservaDe(colecao, chave).id)))
}

/** O que já não existe vai sozinho, e só ele é recusado. */
async function osQueExistem(colecao: string, mudados: readonly Alvo[]): Promise<Alvo[]> {
  const semChave = mudados.filter(({ dados }) => !tocaEmChave(colecao, dados))
  const guardados = await lerVersoesAnteriores(
    colecao,
    semChave.map(({ id }) => id),
  )
  return semChave.filter((_, i) => guardados[i])
}

async function gravarJuntos(colecao: string, alvos: readonly Alvo[]): Promise<void> {
  const lote = novoLote(bancoDeDados)
  const agora = agoraEmISO()
  for (const alvo of alvos) {
    const { id, novo } = alvo
    const dados = await protegerCamposDoContador(colecao, novo ? null : id, novo ? 'criar' : 'atualizar', alvo.dados)
    for (const chave of novo ? chavesDoRegistro(colecao, dados) : [])
      lote.criar(reservaDe(colecao, chave), registroDaReserva(colecao, chave.especie, id, agora))
    const extras = novo ? camposExtrasDaColecao(colecao) : {}
    juntarRegistro(lote, colecao, id, { ...dados, ...extras }, novo ? 'estrear' : 'atualizar')
  }
  await lote.confirmar()
}

async function gravarSozinho(colecao: string, { id, novo, dados }: Alvo): Promise<void> {
  if (!novo) return updateItem(colecao, id, dados)
  const guardados = await protegerCamposDoContador(colecao, null, 'criar', dados)
  const gravados = { ...guardados, ...camposExtrasDaColecao(colecao) }
  await reservarChavesEGravar({ colecao, id, antes: null, depois: gravados, modo: 'estrear' })
}

/** A falha de um item que um colega acabou de criar, talvez com a mesma planilha. */
export const jaEntrou = (falha: unknown): boolean => ehChaveDuplicada(falha) || classeDoErro(falha) === 'already-exists'

/**
 * O mesmo que `addItem` e `updateItem` de cada um, em poucas viagens ao servidor. Devolve a falha de cada item, ou nulo
 * para o que entrou: quem traz uma dúvida vai sozinho, e não segura os outros.
 */
export async function gravarVarios<Nome extends string>(
  colecao: Nome,
  itens: readonly ItemDaLeva<Nome>[],
): Promise<unknown[]> {
  const alvos = itens.map(({ id, novo = !id, dados }): Alvo => ({ id: id ?? novoDocumento(colecao).id, novo, dados }))
  const juntos = new Set<string>()
  try {
    const partes = await Promise.all([
      comChaveLivre(
        colecao,
        alvos.filter(({ novo }) => novo),
      ),
      osQueExistem(
        colecao,
        alvos.filter(({ novo }) => !novo),
      ),
    ])
    const certos = partes.flat()
    if (certos.length) await gravarJuntos(colecao, certos)
    for (const { id } of certos) juntos.add(id)
  } catch (erro) {
    // Recusada a leva, nada dela entrou: um a um, cada registro diz o seu porquê.
    assumirRecusa(erro)
  }
  return Promise.all(
    alvos.map(alvo =>
      juntos.has(alvo.id)
        ? null
        : gravarSozinho(colecao, alvo).then(
            () => null,
            erro => {
              if (jaEntrou(erro)) assumirRecusa(erro)
              return erro
            },
          ),
    ),
  )
}
