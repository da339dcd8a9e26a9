/*
 * Turns a letter, the employee's record and a plan into an envelope request, or into the list of
 * problems that prevent it. Checks run first, then the people are built from the queue, then the
 * fields are placed and the finished draft is validated. enviarCartaParaAssinar calls it twice,
 * before the PDF exists and again with the places measured in it. Both calls must carry the same
 * plan and ids, because people, fields and file refer to one another through them.
 */
import { camposDasMarcas, marcasParaCampos } from '@/assinaturas/campos/marcas'
import {
  avisosDaEmpresaNoEnvio,
  novoIdLocal,
  pedidoDoEnvelope,
  signatarioDaEmpresa,
} from '@/assinaturas/envelope/pedido'
import { canaisPadraoDaPessoa, pessoaDeFora, pessoaDoFuncionario } from '@/assinaturas/enviar/pessoaDoEnvio'
import { validarRascunho } from '@/assinaturas/enviar/validarRascunho'
import type { CapacidadesDeEnvio, LembreteAutomatico, PedidoDeEnvelope, PessoaDoEnvio } from '@/assinaturas/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { LugarDeAssinatura } from '@/data/pdf/paginas'
import { comPontoFinal } from '@/data/texto/basico'
import type { CartaDeApresentacao } from '../../tipos'
import { numeroDaCarta } from '../motivosDaCarta'
import {
  type EmpresaNoEnvio,
  empresaVemPrimeiro,
  LEMBRETE_PADRAO_DA_CARTA,
  lugaresDaCarta,
  type ParticipanteDaCarta,
  type PlanoDaCarta,
  planoPadraoDaCarta,
  prazoPadraoDaCarta,
  ROTULOS_DE_QUEM,
  responde,
  validarPlanoDaCarta,
} from './planoDaCarta'

export interface OpcoesDaCarta {
  capacidades?: CapacidadesDeEnvio | null
  empresa?: EmpresaNoEnvio | null
  plano?: PlanoDaCarta
  prazoDias?: number
  lembrete?: LembreteAutomatico
}

interface PedidoDoRascunho extends OpcoesDaCarta {
  carta: CartaDeApresentacao
  ficha: Funcionario
  caminho: string
  arquivoId: string
  /**
   * Takes the place of the company participant's own id, both in the person built by pessoaDoPlano
   * and in the fields of camposDaCarta; the two must agree or the signature field would point to
   * nobody.
   */
  idDaEmpresa: string
  /** Só se conhecem depois de o PDF estar pronto. */
  lugares?: readonly LugarDeAssinatura[]
  gerarId?: () => string
}

function pessoaDoPlano(
  participante: ParticipanteDaCarta,
  { ficha, empresa, idDaEmpresa, capacidades }: PedidoDoRascunho,
): PessoaDoEnvio {
  const { id, quem, nome, cargo, email, celular } = participante
  if (quem === 'empresa') {
    // The assertion holds because problemasDaEmpresa has already refused a plan that lists the
    // company without a chosen signer. Calling this function before that check would break on the
    // destructuring.
    const { setorId, setorNome, usuarioId, cargo: cargoImpresso, ...assinante } = empresa!
    const setor = { id: setorId, nome: setorNome }
    return {
      ...signatarioDaEmpresa(setor, { ...assinante, uid: usuarioId }, 'painel', cargoImpresso),
      id: idDaEmpresa,
    }
  }
  // The channels are worked out from these trimmed values, the same ones stored in the person, so
  // stray spaces do not count as a contact.
  const contatos = { nome: nome.trim(), email: email.trim(), celular: celular.trim() }
  const pessoa =
    quem === 'colaborador'
      ? pessoaDoFuncionario(ficha, capacidades)
      : { ...pessoaDeFora(), ...contatos, cargo: cargo.trim() || null, ...canaisPadraoDaPessoa(contatos, capacidades) }
  // The participant's id goes after the spread to replace any the person brought, since fields are
  // tied to signers by it. Witnesses get 'assinar' too; only a copy becomes 'observador'.
  return { ...pessoa, id, papel: responde(participante) ? 'assinar' : 'observador' }
}

/** Quem fica sem o link: só se copia à mão o de quem responde agora, e ao colaborador. */
function semOLink({ ordem, fila }: PlanoDaCarta, pessoas: readonly PessoaDoEnvio[]): string[] {
  return fila.flatMap((participante, i) => {
    const { quem } = participante
    // Queue and people are parallel lists: pessoas must come from mapping this same fila, with
    // nothing filtered or reordered.
    const pessoa = pessoas[i]!
    if (quem === 'empresa' || pessoa.canalDoLink !== 'link') return []
    const nome = quem === 'colaborador' ? pessoa.nome || 'Colaborador' : `${ROTULOS_DE_QUEM[quem]} (${pessoa.nome})`
    if (!responde(participante))
      return [`${nome}: a cópia vai por e-mail ou WhatsApp, e nenhum dos dois chega a este contato neste ambiente.`]
    if (quem !== 'colaborador')
      return [`${nome}: o link não chega por e-mail nem WhatsApp a este contato neste ambiente — informe um e-mail.`]
    // Copies ahead of the employee do not hold up the turn. In a sequential queue of a copy
    // followed by the employee there is no wait, so a link to be copied by hand is accepted; with
    // a client who responds ahead, it is refused.
    const espera = ordem === 'sequencial' && fila.slice(0, i).some(responde)
    return espera
      ? [
          `${nome}: sem e-mail nem WhatsApp para o link — no envio um depois do outro, ninguém estaria aqui para copiar o link na vez dele. Corrija o contato da ficha ou ponha o colaborador em primeiro.`,
        ]
      : []
  })
}

function problemasDoColaborador({ ficha, capacidades }: PedidoDoRascunho, { fila }: PlanoDaCarta): string[] {
  const { desligado, canais } = pessoaDoFuncionario(ficha, capacidades)
  // Someone who has left is refused even when only receiving the copy, so this test comes before
  // looking at how the employee takes part.
  if (desligado) return ['A pessoa já saiu da empresa — entregue a carta em mãos.']
  const respondeEle = fila.some(participante => participante.quem === 'colaborador' && responde(participante))
  return respondeEle && !canais.length
    ? [
        'A ficha não tem e-mail nem celular (ou o canal não está disponível neste ambiente). Corrija a ficha ou imprima a carta.',
      ]
    : []
}

function problemasDaEmpresa({ ficha, empresa, capacidades }: PedidoDoRascunho, plano: PlanoDaCarta): string[] {
  if (!plano.fila.some(({ quem }) => quem === 'empresa')) return []
  if (!empresa) return ['Escolha o setor e quem assina pela empresa — ou tire a empresa da lista.']
  // Only two orders exist for this check: a parallel plan goes in as 'colaborador-primeiro', just
  // like a sequential one with the employee ahead.
  return avisosDaEmpresaNoEnvio({
    empresa: { ...empresa, ordem: empresaVemPrimeiro(plano) ? 'empresa-primeiro' : 'colaborador-primeiro' },
    ficha,
    canalDoLink: pessoaDoFuncionario(ficha, capacidades).canalDoLink,
    oProprio: 'a própria carta',
    saida: 'escolha outro responsável',
  })
}

function mensagemDaCarta({ pessoa, destinatario }: CartaDeApresentacao, pedido: PlanoDaCarta['pedido']): string {
  const acao = pedido === 'ciencia' ? 'confirme que recebeu' : 'assine'
  // The template puts no full stop before "Confira", leaving the end of that sentence to
  // comPontoFinal.
  return `Carta de apresentação de ${pessoa.nome} ao posto ${comPontoFinal(destinatario.posto || destinatario.nome)} Confira e ${acao}.`
}

function camposDaCarta(pedido: PedidoDoRascunho, plano: PlanoDaCarta) {
  const { carta, empresa, arquivoId, idDaEmpresa, lugares = [], gerarId = () => novoIdLocal('c') } = pedido
  // Marks number people from 1 in the order of the printed places, so this list must come from
  // lugaresDaCarta and not from the queue. With company and employee, mark 2 reads naOrdem[1], the
  // employee, even if the employee comes first in the queue.
  const naOrdem = lugaresDaCarta(plano, { colaborador: carta.pessoa.nome, empresa }).map(
    ({ participanteId, lugar }) => ({ id: lugar.papel === 'empresa' ? idDaEmpresa : participanteId }),
  )
  const marcas = camposDasMarcas(lugares)
  return marcasParaCampos(marcas, arquivoId, naOrdem, [], gerarId).campos.map(campo => {
    const marca = marcas.find(({ pessoa }) => naOrdem[pessoa - 1]?.id === campo.signatarioId)
    // Dois lugares ficam lado a lado: um campo mais largo que o seu cobriria o do vizinho.
    return marca && campo.w > marca.w ? { ...campo, x: marca.x, w: marca.w } : campo
  })
}

export function rascunhoDaCarta(pedido: PedidoDoRascunho): { rascunho: PedidoDeEnvelope } | { problemas: string[] } {
  const { carta, ficha, empresa, capacidades, plano = planoPadraoDaCarta(empresa, pedido.idDaEmpresa) } = pedido
  if (carta.situacao === 'cancelada') return { problemas: ['Carta cancelada não vai para assinatura.'] }
  // Um colega pode tê-la enviado com esta janela aberta.
  if (carta.assinatura) return { problemas: ['Esta carta já foi enviada para assinatura.'] }
  // Kept as functions so that each check runs only if the one before it found nothing: the user
  // sees one group of problems at a time, and the later checks receive a plan already validated.
  for (const conferir of [
    () => validarPlanoDaCarta(plano),
    () => problemasDoColaborador(pedido, plano),
    () => problemasDaEmpresa(pedido, plano),
  ]) {
    const problemas = conferir()
    if (problemas.length) return { problemas }
  }
  // The order sent is the queue position counted from 1, copies included, so the person after a
  // leading copy has order 2.
  const pessoas = plano.fila.map((participante, i) => ({ ...pessoaDoPlano(participante, pedido), ordem: i + 1 }))
  const presos = semOLink(plano, pessoas)
  if (presos.length) return { problemas: presos }

  const numero = numeroDaCarta(carta.numero)
  // The spread comes first so that the fields computed here replace the empty list handed to
  // pedidoDoEnvelope.
  const rascunho: PedidoDeEnvelope = {
    ...pedidoDoEnvelope({
      titulo: `Carta de apresentação nº ${numero} — ${carta.pessoa.nome}`,
      pasta: 'Cartas de apresentação',
      etiquetas: [],
      tipoDocumento: null,
      modo: plano.pedido,
      ordem: plano.ordem,
      mensagem: mensagemDaCarta(carta, plano.pedido),
      prazoDias: pedido.prazoDias ?? prazoPadraoDaCarta(plano),
      lembreteACadaDias: 0,
      lembrete: pedido.lembrete ?? { ...LEMBRETE_PADRAO_DA_CARTA },
      arquivos: [{ id: pedido.arquivoId, nome: `carta-apresentacao-${numero}.pdf`, caminho: pedido.caminho }],
      pessoas,
      campos: [],
    }),
    campos: camposDaCarta(pedido, plano),
    origem: { tipo: 'papel', relatorio: 'carta-apresentacao', funcionarioId: ficha.id },
  }
  const problemas = validarRascunho(rascunho, capacidades)
  return problemas.length ? { problemas } : { rascunho }
}
