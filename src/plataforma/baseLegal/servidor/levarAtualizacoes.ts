/*
 * Brings a publication to the clients it covers, as one waiting notice for each company whose
 * accountant keeps a value of their own that the change touches. It first withdraws waiting
 * notices from clients no longer covered, and stops there if the publication was undone. Otherwise
 * it goes client by client, then writes the totals back to the publication.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { ATUALIZACOES, type AtualizacaoDaLei, passaPorCima } from '@/contador/atualizacoes/atualizacao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { VALORES, type ValorDoContador } from '@/data/contador/valorDoContador'
import type { Ambiente } from '@/sessao/tipos'
import { PUBLICACOES, type PublicacaoNaBase } from '../tipos'

/** As empresas deste cliente em que o contador tem um valor próprio para o que a lei mudou; cada uma é avisada uma vez. */
async function levarAoCliente(banco: Banco, orgId: string, publicacao: PublicacaoNaBase): Promise<number> {
  const { id: publicacaoId, chave, dimensoes, vigencia } = publicacao
  const valores = await banco.buscar<ValorDoContador>(`orgs/${orgId}/${VALORES}`, { filtros: [['chave', '==', chave]] })
  const empresas = new Set(valores.flatMap(valor => (passaPorCima(valor, publicacao) ? valor.empresaId : [])))
  for (const empresaId of empresas)
    await banco.transacao(async t => {
      // The id joins publication and company, so a repeated run lands on the same document and
      // cannot create a second notice.
      const caminho = `orgs/${orgId}/${ATUALIZACOES}/${publicacaoId}_${empresaId}` as const
      const antes = await t.ler(caminho)
      const agora = await t.ler<PublicacaoNaBase>(`${PUBLICACOES}/${publicacaoId}`)
      // An existing notice is left as it is unless it had been withdrawn, in which case it is
      // written anew as 'esperando'. The publication is read again here because it may have been
      // undone since the run began.
      if ((antes && antes.situacao !== 'retirada') || agora?.desfeitaEm) return
      t.gravar(caminho, {
        empresaId,
        publicacaoId,
        chave,
        rotulo: publicacao.rotulo ?? chave,
        dimensoes,
        valorNovo: publicacao.valorNovo,
        unidade: publicacao.unidade,
        vigencia,
        norma: publicacao.norma,
        url: publicacao.url,
        criadaEm: agoraEmISO(),
        situacao: 'esperando',
      } satisfies Omit<AtualizacaoDaLei, 'id'>)
    })
  // Counts the companies concerned, not the writes, so a repeated run does not come out as zero.
  return empresas.size
}

async function retirarDoCliente(banco: Banco, orgId: string, publicacaoId: string): Promise<void> {
  const dela = await banco.buscar(`orgs/${orgId}/${ATUALIZACOES}`, {
    filtros: [['publicacaoId', '==', publicacaoId]],
  })
  const lote = banco.lote()
  // Notices that have left 'esperando' keep their state.
  for (const { id, situacao } of dela)
    if (situacao === 'esperando') lote.atualizar(`orgs/${orgId}/${ATUALIZACOES}/${id}`, { situacao: 'retirada' })
  await banco.escrever(lote)
}

const recebe = ({ desfeitaEm, degrau, ambientesDoDegrau }: PublicacaoNaBase, orgId: string): boolean =>
  !desfeitaEm && (degrau === 'todos' || ambientesDoDegrau.includes(orgId))

interface Registro {
  error(dados: object, frase: string): void
}

/** Pode rodar de novo: refaz as contas e só cria o que falta. */
export async function levarAtualizacoes(
  { banco, registro }: { banco: Banco; registro: Registro },
  publicacaoId: string,
): Promise<void> {
  const caminho = `${PUBLICACOES}/${publicacaoId}`
  const publicacao = await banco.ler<PublicacaoNaBase>(caminho)
  if (!publicacao) return
  const clientes = await banco.buscar<Ambiente>('orgs')
  // Também de quem a recebia num degrau e ficou fora do seguinte.
  for (const { id } of clientes) if (!recebe(publicacao, id)) await retirarDoCliente(banco, id, publicacaoId)
  if (publicacao.desfeitaEm) return
  const comCentral = clientes.filter(
    ({ id, centralContador }) => recebe(publicacao, id) && lerMarcaDaCentral(centralContador).acesso,
  )
  const contagem = { geradas: 0, ambientes: 0, faltam: [] as string[] }
  // A failure at one client is logged and the others still get theirs. If three clients give 2, 0
  // and an error, geradas is 2, ambientes 1, faltam holds one id, and the result is 'repetindo'.
  for (const { id: orgId } of comCentral)
    try {
      const geradas = await levarAoCliente(banco, orgId, publicacao)
      contagem.geradas += geradas
      contagem.ambientes += geradas ? 1 : 0
    } catch (erro) {
      registro.error({ orgId, erro: (erro as Error).message }, 'a atualização da lei não chegou a um cliente')
      contagem.faltam.push(orgId)
    }
  await banco.transacao(async t => {
    const agora = await t.ler<PublicacaoNaBase>(caminho)
    const parou = agora?.desfeitaEm
    const situacao = parou ? 'interrompida_pelo_desfazer' : contagem.faltam.length ? 'repetindo' : 'concluida'
    // If the publication moved to another degrau meanwhile, these totals belong to the earlier one
    // and are not written.
    if (agora?.degrau === publicacao.degrau) t.atualizar(caminho, { atualizacoes: { ...contagem, situacao } })
  })
}
