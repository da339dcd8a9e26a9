/*
 * Turns a sender's request into a stored document. The id comes from the user and the request key,
 * so a repeated request finds the first result. People, fields and channels are checked first;
 * then the PDFs are copied into the document's folder, and a transaction writes the envelope, its
 * verification code and its first history event together. If that fails, the copies are removed;
 * if it works, the drafts are. Time sheets have an extra rule: one valid copy per person and
 * month, unless the sheet changed after it was signed.
 */
import { randomInt } from 'node:crypto'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { somarDias } from '@/data/calendario/dias'
import { fimDoDiaNoFuso, hoje } from '@/data/calendario/fuso'
import { apagarPasta } from '@/data/servidor/apagarPasta'
import { estaNaLixeira } from '../envelope/guarda'
import {
  ALFABETO_DO_CODIGO,
  contaComoSignatario,
  EM_ANDAMENTO,
  entregaOSistema,
  quemEstaNaVez,
  situacaoAtual,
  TAMANHO_DO_CODIGO,
} from '../envelope/situacao'
import { validarRascunho } from '../enviar/validarRascunho'
import { normalizarPasta } from '../organizar/pastas'
import type {
  DocumentoDoEnvelope,
  Envelope,
  ModeloDeAssinatura,
  OrigemDoEnvelope,
  PedidoDeEnvelope,
  Signatario,
} from '../tipos'
import { copiarArquivos, ehRascunho, type QuemCria } from './arquivosDoPedido'
import { caminhoDoCodigo, caminhoDoEnvelope, pastaDoEnvelope } from './caminhos'
import { capacidadesDoAmbiente } from './capacidades'
import { lerConfig } from './config'
import { chavesDeBusca, comDerivados, gravarEventos } from './naMesa'
import { conferirPessoas } from './pessoasDoPedido'

/**
 * randomInt leaves out its upper bound, so each index falls inside the alphabet.
 */
const novoCodigo = () =>
  Array.from({ length: TAMANHO_DO_CODIGO }, () => ALFABETO_DO_CODIGO[randomInt(ALFABETO_DO_CODIGO.length)]).join('')

/** O fim do último dia, no relógio do negócio. */
const prazoEmDias = (dias: number): string => new Date(fimDoDiaNoFuso(somarDias(hoje(), dias))! + 999).toISOString()

/** De um espelho recusado, cancelado, vencido ou na lixeira, a pessoa pode receber outro; do que assinou, se o ponto mudou depois. */
export async function recusarSegundoEspelho(
  t: Transacao,
  ambiente: string,
  { id, origem }: { id: string; origem?: OrigemDoEnvelope },
): Promise<void> {
  if (origem?.tipo !== 'espelho-ponto') return
  const agora = new Date().toISOString()
  const outros = await t.buscar<Envelope>(`orgs/${ambiente}/assinaturas`, {
    filtros: [
      ['origem.competencia', '==', origem.competencia],
      ['origem.funcionarioId', '==', origem.funcionarioId],
    ],
  })
  // Only a live copy stands in the way: in progress or concluded by the clock, and out of the
  // trash. The document's own id is left out so that it can't block itself.
  const vale = (outro: Envelope) => {
    const situacao = situacaoAtual(outro, agora)
    return outro.id !== id && !estaNaLixeira(outro) && (EM_ANDAMENTO.has(situacao) || situacao === 'concluido')
  }
  // Newest first. ISO dates sort correctly as text, and a copy without a date goes to the end.
  const [ultimo] = outros.filter(vale).sort((a, b) => (b.criadoEm ?? '').localeCompare(a.criadoEm ?? ''))
  // If the newest copy is concluded with portrait A and the new sheet has B, it may go. The same
  // portrait, a missing one on either side, or a copy still in progress refuses it.
  if (ultimo && !(ultimo.situacao === 'concluido' && mudouDepois(ultimo.origem, origem)))
    throw new ErroDaNuvem('already-exists', 'O espelho desta pessoa, neste mês, já foi enviado para assinatura.')
}

/**
 * O espelho que venceu, ou se recusou, também se manda outra vez por "Duplicar". É o mesmo papel para a mesma pessoa: sem a origem
 * dele, o ponto não saberia que ela concordou, e ela podia receber dois.
 */
async function origemDe(
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  { modo, origem, signatarios }: Pick<PedidoDeEnvelope, 'modo' | 'origem' | 'signatarios'>,
  documentos: readonly DocumentoDoEnvelope[],
): Promise<OrigemDoEnvelope> {
  // Any other mode, or an origin that is already specific, is kept as requested and costs no
  // search.
  if (modo !== 'espelho' || origem.tipo !== 'avulso') return origem
  const hashes = new Set(documentos.map(({ hashOriginal }) => hashOriginal))
  for (const { funcionarioId } of signatarios) {
    if (!funcionarioId) continue
    const [chave] = chavesDeBusca({ funcionarioId })
    const dela = await banco.buscar<Envelope>(`orgs/${ambiente}/assinaturas`, {
      filtros: [['pessoas', 'array-contains', chave!]],
    })
    // The search by person is not proof enough: the earlier document must be this employee's time
    // sheet and share a PDF with the same original hash. A changed file matches nothing and keeps
    // its loose origin.
    const copiado = dela.find(
      outro =>
        outro.origem?.tipo === 'espelho-ponto' &&
        outro.origem.funcionarioId === funcionarioId &&
        outro.documentos?.some(({ hashOriginal }) => hashes.has(hashOriginal)),
    )
    if (copiado) return copiado.origem!
  }
  return origem
}

const retratoDe = (origem: OrigemDoEnvelope | undefined) => origem?.tipo === 'espelho-ponto' && origem.retrato

/**
 * Both portraits must exist to be compared. When one is missing the answer is false, which
 * recusarSegundoEspelho takes as unchanged.
 */
const mudouDepois = (assinado: OrigemDoEnvelope | undefined, novo: OrigemDoEnvelope): boolean =>
  !!retratoDe(assinado) && !!retratoDe(novo) && retratoDe(assinado) !== retratoDe(novo)

/** Os campos de quem não assina, ou de um arquivo que não veio, ficam para trás. */
function camposQueValem({ campos }: PedidoDeEnvelope, envelope: Pick<Envelope, 'documentos' | 'signatarios'>) {
  const assinam = new Set(envelope.signatarios?.filter(contaComoSignatario).map(({ id }) => id))
  const paginas = new Map(envelope.documentos?.map(({ id, paginas }) => [id, paginas]))
  // In a document of 3 pages, a field on page 3 stays and one on page 4 goes. An unknown document
  // counts as having 0 pages, so its fields go too. Labels survive on text fields only.
  return campos
    .filter(campo => assinam.has(campo.signatarioId) && campo.pagina <= (paginas.get(campo.documentoId) ?? 0))
    .map(campo => ({ ...campo, rotulo: campo.tipo === 'texto' ? campo.rotulo : null }))
}

/** O documento como nasce; os links de quem tem a vez já estão saindo. */
function montarEnvelope(
  quem: QuemCria,
  conferido: Omit<PedidoDeEnvelope, 'signatarios'> & { signatarios: Signatario[] },
  feito: Pick<Envelope, 'id' | 'documentos' | 'empresas' | 'codigoVerificacao'> & { criadoEm: string },
): Envelope {
  // The request's document list points to the files as uploaded, so it is dropped here; the copied
  // ones come in through feito.
  const { documentos: _, signatarios, ...dados } = conferido
  // Signers whose turn it is, and whose link the system delivers itself, get saindoEm below. That
  // mark tells the rest of the system that a delivery is under way, and the hourly routine clears
  // it if it gets stuck.
  const naVez = new Set(quemEstaNaVez({ ordem: dados.ordem, signatarios }).map(pessoa => pessoa.id))
  const envelope: Envelope = {
    ...dados,
    ...feito,
    titulo: dados.titulo.trim(),
    pasta: normalizarPasta(dados.pasta) ?? '',
    mensagem: dados.mensagem.trim(),
    situacao: 'em_curso',
    criadoPorNome: quem.nome,
    criadoPorUid: quem.uid,
    prazoEm: prazoEmDias(dados.prazoDias),
    signatarios: signatarios.map(pessoa => ({
      ...pessoa,
      ...(naVez.has(pessoa.id) && entregaOSistema(pessoa.canalDoLink) && { saindoEm: feito.criadoEm }),
    })),
  }
  // The fields are filtered last because the test needs the signers and the copied documents
  // already in the envelope.
  return { ...envelope, campos: camposQueValem(conferido, envelope) }
}

/** De um modelo que já se apagou não há o que contar. */
async function contarUso(t: Transacao, caminhoDoModelo: `${string}/assinaturas_modelos/${string}`): Promise<void> {
  const modelo = await t.ler<ModeloDeAssinatura>(caminhoDoModelo)
  if (modelo) t.atualizar(caminhoDoModelo, { usos: modelo.usos + 1 })
}

/**
 * Signers and fields are looked up by id later on, so a repeated one would make two entries answer
 * as one. Three signers with two distinct ids give a set of 2, less than 3, and the request is
 * refused.
 */
function conferirIds({ signatarios, campos }: PedidoDeEnvelope): void {
  for (const lista of [signatarios, campos])
    if (new Set(lista.map(({ id }) => id)).size < lista.length)
      throw recusa(
        'O envio veio com a mesma pessoa ou o mesmo campo duas vezes. Recarregue a página e monte-o de novo.',
      )
}

/**
 * Cria o documento e devolve o id dele. Repetido com a mesma chave, devolve o que já criou. Os links de quem tem a vez
 * ficam marcados como saindo: quem chama os entrega a seguir.
 */
export async function criarDocumento(
  meios: Meios,
  quem: QuemCria,
  pedido: PedidoDeEnvelope,
  chave: string,
): Promise<string> {
  const { banco } = meios
  const { ambiente } = quem
  // The same user and key give the same id on each attempt, and another user with the same key
  // gets a different one. Symbols are stripped so that it fits a path; at most 24 characters
  // remain after the leading a.
  const id = `a${resumoDe(`${quem.uid}/${chave}`)
    .replace(/[^A-Za-z0-9]/g, '')
    .slice(0, 24)}`
  const caminho = caminhoDoEnvelope(ambiente, id)
  // Answers a repeat before any other check: by then the drafts may be deleted, and validating the
  // request again would fail.
  if (await banco.ler(caminho)) return id

  conferirIds(pedido)
  const { setores } = await lerConfig(banco, ambiente)
  const { signatarios, empresas } = await conferirPessoas(banco, quem, pedido, setores)
  const conferido = { ...pedido, signatarios }
  // Checks the request against what the environment can send now, not what the form showed when it
  // was opened.
  const problemas = validarRascunho(conferido, await capacidadesDoAmbiente(meios, ambiente))
  if (problemas.length) throw recusa(problemas.join(' '), { problemas })
  const { origem: pedida } = pedido
  // Other signers may take part, but the employee the time sheet belongs to must be one of them.
  if (
    pedida.tipo === 'espelho-ponto' &&
    !signatarios.some(({ funcionarioId }) => funcionarioId === pedida.funcionarioId)
  )
    throw recusa('O espelho tem de ir para o próprio colaborador.')

  try {
    // The copies are written outside the transaction, which can't undo them. That is why the catch
    // below has to clear the folder.
    const documentos = await copiarArquivos(meios, quem, id, pedido.documentos)
    const origem = await origemDe(meios, ambiente, conferido, documentos)
    await banco.transacao(async t => {
      // A twin request may have created the document while the PDFs were being copied. Leaving
      // without writing is enough, since the id to return is the same.
      if (await t.ler(caminho)) return
      // Checked in the same transaction that creates the document, so that the search and the
      // writing are decided together. It uses the origin found by origemDe, which covers a
      // duplicated sheet too.
      await recusarSegundoEspelho(t, ambiente, { id, origem })
      const agora = new Date().toISOString()
      const codigoVerificacao = novoCodigo()
      const feito = { id, documentos, empresas, codigoVerificacao, criadoEm: agora }
      const envelope = montarEnvelope(quem, { ...conferido, origem }, feito)
      // The id is left out of the stored data because the path already carries it.
      const { id: __, ...pronto } = comDerivados(envelope, agora)
      // The count is 1 for the single event written below, numbered after 0. Adding another event
      // here means changing this number as well.
      t.criar(caminho, { ...pronto, eventos: 1 })
      t.criar(caminhoDoCodigo(codigoVerificacao), { ambiente, envelopeId: id })
      const pessoas = signatarios.map(({ id: signatarioId, nome, papel }) => ({ id: signatarioId, nome, papel }))
      const criado = {
        tipo: 'criado',
        autor: { tipo: 'usuario', nome: quem.nome },
        dados: { signatarios: pessoas },
      } as const
      gravarEventos(t, ambiente, envelope, [criado], { agora, depoisDe: 0 })
      if (pedido.modeloId) await contarUso(t, `orgs/${ambiente}/assinaturas_modelos/${pedido.modeloId}`)
    })
  } catch (erro) {
    // O pedido gêmeo pode ter criado o documento, e apagado o rascunho, enquanto este o lia.
    if (await banco.ler(caminho)) return id
    // Reached when the document does not exist, so the copied PDFs belong to nothing. The original
    // error still goes on to the caller.
    await apagarPasta(meios, pastaDoEnvelope(ambiente, id))
    throw erro
  }
  // Drafts go only after the document exists, so a failed attempt can be repeated with the same
  // files. A template's PDF is not a draft and stays for the next use.
  for (const { rascunhoCaminho } of pedido.documentos)
    if (ehRascunho(rascunhoCaminho)) await meios.arquivos.apagar(rascunhoCaminho)
  return id
}
