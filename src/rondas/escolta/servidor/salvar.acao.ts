/*
 * Creates a mission or saves an edit to one, and answers with what still holds back its departure.
 * Permission, limits and the password hash are settled before the transaction. Inside it the
 * stored mission is read again, the form is merged over it, the result is checked against the
 * mission's status, and the mission and its acompanhamento document are written together. A route
 * lost to changed stops is traced afterwards, outside the transaction.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import { iguais } from '@nuvem/comum/consulta'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { guardarSenha } from '@nuvem/servidor/contas/senhas'
import { z } from 'zod'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { juntarEdicao } from '@/data/servidor/juntarEdicao'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { emailValido } from '@/data/texto/email'
import type { Ator } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { type AcompanhamentoDaEscolta, caminhoDoAcompanhamento } from '../../cliente/servidor/acompanhamento'
import { dadosGuardados } from '../dadosGuardados'
import { completarEquipe, type DadosDaEscolta, MINIMO_DA_CONTRA_SENHA, uidsDaGuarnicao } from '../formularioDaEscolta'
import { normalizarEscolta } from '../normalizar'
import { aindaSeEdita, DEPOIS_DA_SAIDA, SO_A_BAIXA_AINDA_MUDA } from '../oQueAindaMuda'
import { diaDaMissao, type PendenciaDaEscolta, pendenciasDaMissao, pendenciasQueSeguram } from '../pendencias'
import { paradasDaRota, ROTA_POR_TRACAR } from '../rota'
import type { CautelaDaEscolta, Escolta, TripulanteDaEscolta } from '../tipos'
import { MAX_EMAILS_DO_ACOMPANHAMENTO, ROTULOS_DO_STATUS } from '../vocabulario'
import { abrirEscolta, caminhoDaEscolta, exigirCentral, mudarEscolta } from './abrirEscolta'
import { acaoDaEscolta } from './acao'
import { contextoDaEscolta } from './contextoDaEscolta'
import { registrarPasso } from './eventos'
import { tracarRotaDaMissao } from './tracarRota'

/**
 * Trims before measuring, so outer blanks do not count towards the maximum.
 */
const texto = (maximo: number) => z.string().trim().max(maximo)

const Lugar = z.object({
  nome: texto(200),
  endereco: texto(300),
  lat: z.number().min(-90).max(90).nullable(),
  lng: z.number().min(-180).max(180).nullable(),
})

/**
 * The form as the server accepts it. The last two fields are optional because leaving them out
 * means "keep what is stored"; aoAbrir is parsed with the same schema, so both sides of the merge
 * have the same shape.
 */
const Dados = z.object({
  clienteId: umId,
  clienteNome: texto(200),
  carga: z.object({ descricao: texto(500), nota: texto(100), apolice: texto(100) }),
  origem: Lugar,
  destino: Lugar,
  pontos: z
    .array(
      Lugar.extend({
        id: z.string().max(40),
        raioM: z.number().min(0),
        previstoMin: z.number().int().min(0).nullable(),
      }),
    )
    .max(40),
  saidaPrevista: z.string().regex(/^(\d{4}-\d{2}-\d{2}(T\d{2}:\d{2})?)?$/),
  ufAutorizada: texto(2),
  interestadual: z.boolean(),
  avisoInterestadualEm: texto(10),
  viaturas: z.array(z.object({ veiculoId: umId, placa: texto(20), nome: texto(200) })).max(10),
  equipe: z
    .array(
      z.object({
        funcionarioId: umId,
        veiculoId: umId,
        papel: z.enum(['chefe', 'motorista', 'vigilante']),
        armaId: umIdOuVazio,
        coleteId: umIdOuVazio,
      }),
    )
    .max(60),
  observacoes: texto(2000),
  baixaPeloCliente: z.boolean(),
  avisarClienteNosPontos: z.boolean(),
  confirmacaoFacial: z.boolean(),
  fotoDoRostoNoRelatorio: z.boolean(),
  contraSenha: texto(40).min(MINIMO_DA_CONTRA_SENHA).optional(),
  emailsDoAcompanhamento: z.array(z.string().refine(emailValido)).max(MAX_EMAILS_DO_ACOMPANHAMENTO).optional(),
})

/** Só vale a confirmação de quem ainda leva a mesma arma e o mesmo colete: os papéis diriam que levou os outros. */
const cautelasQueFicam = (
  cautelas: Readonly<Record<string, CautelaDaEscolta>>,
  equipe: readonly TripulanteDaEscolta[],
): Record<string, CautelaDaEscolta> =>
  Object.fromEntries(
    Object.entries(cautelas).filter(([uid, { armaId, coleteId }]) =>
      equipe.some(dele => dele.uid === uid && dele.armaId === armaId && dele.coleteId === coleteId),
    ),
  )

/** O que esta pessoa pôs e tirou, por cima da lista como está agora. */
function juntarEmails(aoAbrir: readonly string[], meus: readonly string[], guardados: readonly string[]): string[] {
  // Opened with [a, b], sent as [a, c], stored by now as [a, b, d]: b goes because this person
  // removed it, d stays because they never saw it, and c is added, giving [a, d, c].
  const ficam = guardados.filter(email => meus.includes(email) || !aoAbrir.includes(email))
  const juntos = [...new Set([...ficam, ...meus.filter(email => !aoAbrir.includes(email))])]
  // Checked again after the merge: two lists within the limit can exceed it together.
  recusarSe(
    juntos.length > MAX_EMAILS_DO_ACOMPANHAMENTO && `No máximo ${MAX_EMAILS_DO_ACOMPANHAMENTO} e-mails por escolta.`,
  )
  return juntos
}

/**
 * Refuses edits that the mission's status no longer allows; a planned one passes untouched. It
 * must receive the merged data, not the raw form, or a colleague's change would count as this
 * person's.
 */
function conferirSeAindaMuda(escolta: Escolta, dados: DadosDaEscolta): void {
  const { status } = escolta
  if (status === 'planejada') return
  recusarSe(!aindaSeEdita(escolta) && `A missão está ${ROTULOS_DO_STATUS[status].toLowerCase()} e não muda mais.`)
  const guardados = dadosGuardados(escolta)
  const { viaturas } = guardados
  // The role is left out of the comparison, so it may still change after departure.
  const quemFoi = ({ equipe }: DadosDaEscolta) => equipe.map(({ papel, ...tripulante }) => tripulante)
  // Puts the new baixaPeloCliente into the stored data and compares: any remaining difference is a
  // change to another field, which a closed mission refuses.
  recusarSe(
    status === 'encerrada' &&
      !iguais({ ...guardados, baixaPeloCliente: dados.baixaPeloCliente }, dados) &&
      SO_A_BAIXA_AINDA_MUDA,
  )
  const temChefe = ({ equipe }: DadosDaEscolta) => equipe.some(({ papel }) => papel === 'chefe')
  // Only a mission that already had a chief must keep one.
  recusarSe(temChefe(guardados) && !temChefe(dados) && 'Escolha o chefe da equipe: é quem entrega e encerra a missão.')
  // After departure the crew apart from roles, the vehicle ids and the mission day must match what
  // is stored. The save later pairs the crew by position, with dados.equipe[i], and relies on this
  // check.
  recusarSe(
    !(
      iguais(quemFoi(guardados), quemFoi(dados)) &&
      iguais(
        viaturas.map(({ veiculoId }) => veiculoId),
        dados.viaturas.map(({ veiculoId }) => veiculoId),
      ) &&
      diaDaMissao(escolta) === diaDaMissao(dados)
    ) && DEPOIS_DA_SAIDA,
  )
}

/**
 * O formulário diz a placa como está hoje na frota: a que se corrigiu depois de a missão se salvar não é mudança de um colega.
 * Depois da saída, fica a com que o carro saiu.
 */
function juntarComAsPlacas(aoAbrir: DadosDaEscolta | undefined, pedido: DadosDaEscolta, guardada: Escolta) {
  // Gives all three versions the same plate and name for each vehicle before merging, so a
  // difference in plates alone is not taken for an edit.
  const guardados = dadosGuardados(guardada)
  const daFrota = [...(aoAbrir?.viaturas ?? []), ...pedido.viaturas].filter(({ placa }) => placa)
  const asQueValem =
    guardada.status === 'planejada' ? [...guardados.viaturas, ...daFrota] : [...daFrota, ...guardados.viaturas]
  // The last entry for a vehicle wins. With ABC stored and XYZ on the form, a planned mission
  // lists the form last and gets XYZ; one that has left lists the stored one last and keeps ABC.
  // Form entries without a plate were filtered out, so they replace nothing.
  const porVeiculo = new Map(asQueValem.map(viatura => [viatura.veiculoId, viatura]))
  const comAPlaca = (dados: DadosDaEscolta): DadosDaEscolta => ({
    ...dados,
    viaturas: dados.viaturas.map(viatura => porVeiculo.get(viatura.veiculoId) ?? viatura),
  })
  return juntarEdicao(aoAbrir && comAPlaca(aoAbrir), comAPlaca(pedido), comAPlaca(guardados))
}

/**
 * The crew is required because the equipment confirmations are filtered against it on each edit.
 */
type Mudancas = Partial<Escolta> & Pick<Escolta, 'equipe'>

/**
 * Drops the confirmations that no longer match the new crew, in the same write as the edit, and
 * returns the code the mission already had.
 */
function gravarMudanca(t: Transacao, ator: Ator, guardada: Escolta, mudancas: Mudancas): string {
  const mudou = { ...mudancas, cautelaSaida: cautelasQueFicam(guardada.cautelaSaida, mudancas.equipe) }
  mudarEscolta(t, ator, guardada, mudou)
  return guardada.codigo
}

/**
 * Numbers run per organisation and year, taken in the same transaction that creates the mission.
 * Number 7 in 2031 gives ESC-2031-0007; padding is a minimum, so 12345 keeps its five digits. The
 * mission, its audit entry and its 'criada' event are written together and share one timestamp.
 */
async function criarMissao(t: Transacao, ator: Ator, id: string, mudancas: Mudancas): Promise<string> {
  const em = agoraEmISO()
  const ano = hoje().slice(0, 4)
  const numero = await t.proximoNumero(`orgs/${ator.orgId}/escoltas_numeros/${ano}`)
  const codigo = `ESC-${ano}-${String(numero).padStart(4, '0')}`
  const nova = {
    ...mudancas,
    codigo,
    status: 'planejada',
    criadaEm: em,
    criadaPorNome: ator.nome,
  } satisfies CamposDe<'escoltas'>
  t.criar(caminhoDaEscolta(ator.orgId, id), nova)
  anotarNaTrilha(t, ator, { acao: 'criacao', colecao: 'escoltas', docId: id, antes: null, depois: nova })
  registrarPasso(t, ator, { id }, 'criada', em)
  return codigo
}

/**
 * Here faltas does not mean failure: the mission is saved even when items still hold back its
 * departure.
 */
interface MissaoSalva {
  ok: true
  id: string
  codigo: string
  faltas: PendenciaDaEscolta[]
}

export default acaoDaEscolta({
  entrada: z.object({
    id: umId.optional(),
    /** De uma missão nova: pedida de novo, não cria outra. */
    chave: umId.optional(),
    dados: Dados,
    /** Como o formulário abriu: o que um colega mudou enquanto isso fica. */
    aoAbrir: Dados.optional(),
  }),
  async executar({ id, chave, dados: pedido, aoAbrir }, contexto): Promise<MissaoSalva> {
    const { ator } = contexto
    // The password and the e-mails are split off so that they stay out of the mission document;
    // they go to the acompanhamento document below.
    const { contraSenha, emailsDoAcompanhamento, ...doFormulario } = pedido
    // Falling back to the request only gives something to destructure; without aoAbrir the merge
    // still receives undefined as its base.
    const { contraSenha: _, emailsDoAcompanhamento: __, ...deAntes } = aoAbrir ?? pedido
    exigirCentral(ator)
    // Quem já vai na missão fica: a central de uma empresa também muda a em que vai gente de outra.
    const quemVai = id ? (await abrirEscolta(contexto.banco, ator, id, 'central')).equipe : []
    // Only people added by this edit are checked, but the client is checked on each save.
    await conferirLimites(contexto, {
      cliente: pedido.clienteId,
      pessoa: pedido.equipe
        .map(({ funcionarioId }) => funcionarioId)
        .filter(pessoa => !quemVai.some(({ funcionarioId }) => funcionarioId === pessoa)),
    })
    // Hashed once, ahead of the transaction; stays undefined when no new password was sent.
    const senha = contraSenha && (await guardarSenha(contraSenha))

    // Set inside the transaction and read after it, because the tracing has to wait for the save.
    let perdeuARota = false
    // The key goes along only for a new mission; an edit already names its document by id.
    const resposta = await contexto.umaVez(id ? undefined : chave, async t => {
      const guardada = id ? await abrirEscolta(t, ator, id, 'central') : null
      const dados = guardada ? juntarComAsPlacas(aoAbrir && deAntes, doFormulario, guardada) : doFormulario
      if (guardada) conferirSeAindaMuda(guardada, dados)
      // Either a password sent now or one stored earlier is enough.
      recusarSe(
        dados.baixaPeloCliente &&
          !senha &&
          !guardada?.temContraSenha &&
          'Escreva a contra-senha com que o cliente dá a baixa.',
      )
      // The name saved comes from this record, not from the form, and a client no longer
      // registered stops the save.
      const cliente = await t.ler(`orgs/${ator.orgId}/clientes/${dados.clienteId}`)
      if (!cliente) throw recusa('Este cliente não está mais no cadastro.')

      // Chosen before the write because the reads below already need the id.
      const escoltaId = id ?? novoId()
      const acompanhamento = await t.ler<AcompanhamentoDaEscolta>(caminhoDoAcompanhamento(ator.orgId, escoltaId))
      const emailsGuardados = acompanhamento?.emails ?? []
      const cadastros = await contextoDaEscolta(t, ator.orgId, { ...dados, id: escoltaId })
      // Depois da saída, a guarnição é a que saiu, com os nomes e os logins com que saiu; o chefe pode passar a ser outro.
      const equipe =
        guardada && guardada.status !== 'planejada'
          ? guardada.equipe.map((tripulante, i) => ({ ...tripulante, papel: dados.equipe[i]!.papel }))
          : completarEquipe(dados.equipe, cadastros)
      // The order matters: the fields after the spread override the form. The face photo is kept
      // on only along with facial confirmation, and equipeUids is derived from the final crew.
      const mudancas = {
        ...dados,
        clienteNome: cliente.nome,
        fotoDoRostoNoRelatorio: dados.confirmacaoFacial && dados.fotoDoRostoNoRelatorio,
        equipe,
        equipeUids: uidsDaGuarnicao(equipe),
        ...(senha && { temContraSenha: true }),
      }
      // Compares the stops, so an edit that leaves them alone keeps its route; a new mission has
      // none to lose.
      const outroCaminho = !!guardada && !iguais(paradasDaRota(guardada), paradasDaRota(dados))
      // Only a mission under way that already had a traced route gets a new one automatically.
      perdeuARota = outroCaminho && guardada.status === 'em_rota' && !!guardada.rota.fonte
      const codigo = guardada
        ? gravarMudanca(t, ator, guardada, { ...mudancas, ...(outroCaminho && { rota: ROTA_POR_TRACAR }) })
        : await criarMissao(t, ator, escoltaId, mudancas)
      // An empty e-mail list still counts as sent and removes the addresses seen at opening. A new
      // password also resets the error count and the wait. Without aoAbrir's list, the stored one
      // serves as the base, so the sent list replaces it.
      if (senha || emailsDoAcompanhamento)
        t.mesclar(caminhoDoAcompanhamento(ator.orgId, escoltaId), {
          ...(senha && { contraSenha: senha, errosDaContraSenha: 0, contraSenhaEsperaAte: 0 }),
          ...(emailsDoAcompanhamento && {
            emails: juntarEmails(
              aoAbrir?.emailsDoAcompanhamento ?? emailsGuardados,
              emailsDoAcompanhamento,
              emailsGuardados,
            ),
          }),
        } satisfies Partial<AcompanhamentoDaEscolta>)

      // The pending items are computed from the data just written and the registers read in this
      // transaction, so the answer matches what was saved.
      const salva = normalizarEscolta({ ...guardada, ...mudancas }, escoltaId)
      return {
        ok: true as const,
        id: escoltaId,
        codigo,
        faltas: pendenciasQueSeguram(pendenciasDaMissao(salva, cadastros), salva),
      }
    })
    // Na estrada, sem rota ninguém saberia que a viatura saiu do corredor. Se não der, a tela pede para a traçar.
    if (perdeuARota) await tracarRotaDaMissao(contexto, resposta.id).catch(() => undefined)
    return resposta
  },
})
