import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import type { AcaoDoChecklist } from '@/campo/checklists/acoes'
import { type ItemDaExecucao, lerItem, type ModeloChecklist } from '@/campo/checklists/checklistMotor'
import { formularioDoModelo } from '@/campo/checklists/modelos/formularioDoModelo'
import { salvarModelo } from '@/campo/checklists/modelos/salvarModelo'
import { gravarExecucao } from '@/campo/checklists/preencher/enviarChecklist'
import { abrirOrdemNumerada, moverOrdem } from '@/campo/ordens/gravarOrdem'
import { lerOrdem } from '@/campo/ordens/leituraDaOrdem'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { formularioDoEvento } from '@/eventos/montar/formularioDoEvento'
import type { Evento } from '@/eventos/tipos'
import { excluirExecucoes } from '@/rondas/acompanhar/excluirExecucoes'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import { comecarRonda } from '@/rondas/fazer/comecarRonda'
import { mudarVolta } from '@/rondas/fazer/gravarVolta'
import { excluirRonda } from '@/rondas/programar/excluirRonda'
import { formularioDaRonda } from '@/rondas/programar/formularioDaRonda'
import { salvarRonda } from '@/rondas/programar/salvarRonda'
import type { Ronda } from '@/rondas/tipos'
import { type Atos, type Gemeo, HOJE, MES, MOTIVO, type Mundo } from './gemeos'

/* O que se faz fora do escritório: rondas, checklists, ordens de serviço, e as noites das casas. */

const emitirCarta = noServidor<typeof import('@/documentos/cartas/servidor/cartaEmitir.funcao')>('cartaEmitir')
const cancelarCarta = noServidor<typeof import('@/documentos/cartas/servidor/cancelarCarta.funcao')>('cancelarCarta')
const gravarEvento = noServidor<typeof import('@/eventos/montar/servidor/gravarEvento.funcao')>('gravarEvento')
const noEvento = noServidor<typeof import('@/eventos/encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento')
const tratar =
  noServidor<typeof import('@/campo/checklists/servidor/tratativaDoChecklist.funcao')>('tratativaDoChecklist')

const CADASTRO_DA_RONDA = { clienteDoPosto: () => null, nomeDaPessoa: (id: string) => id }
const GUARITA = { id: 'guarita', nome: 'Guarita', lat: -22.9, lng: -43.2, raioM: 25, ordem: 1 }
const DE_NOITE = { id: 'noite', inicio: '19:00', fim: '22:00', pontoIds: [GUARITA.id], metaPct: 80 }

export function atosDaRua(mundo: Mundo): Atos {
  const { gravar, lerOnde, lerUm, marta } = mundo

  // As rondas

  async function programarRonda({ cliente: clienteId, portaria: postoId }: Gemeo) {
    const aoAbrir = formularioDaRonda({ clienteId, postoId, tipo: 'permanencia' })
    const pontos = { checkpoints: [GUARITA], janelasBase: [DE_NOITE] }
    await salvarRonda({
      id: null,
      form: { ...aoAbrir, nome: 'Guarita', ...pontos },
      aoAbrir,
      cadastro: CADASTRO_DA_RONDA,
    })
  }
  const rondaDe = async ({ portaria }: Gemeo) => (await lerOnde<Ronda>('rondas', 'postoId', portaria))[0]!

  // Os checklists

  async function criarModelo({ cliente: clienteId, portaria: postoId }: Gemeo) {
    const aoAbrir = formularioDoModelo()
    const itens = [lerItem({ id: 'luz', nome: 'Luzes', tipo: 'conforme' })]
    const nomesDe = () => ({ funcionarioNome: null, clienteNome: clienteId, postoNome: postoId })
    const form = { ...aoAbrir, nome: 'Abertura', clienteId, postoId, itens }
    await salvarModelo(marta, { id: null, form, aoAbrir, nomesDe })
  }
  const modeloDe = async ({ portaria }: Gemeo) => (await lerOnde('checklists', 'postoId', portaria))[0]!.id

  async function acharUmaLuzQueimada(gemeo: Gemeo) {
    const { cliente: clienteId, portaria: postoId } = gemeo
    const em = agoraEmISO()
    const queimada: ItemDaExecucao = {
      itemId: 'luz',
      nome: 'Luzes',
      secao: null,
      tipo: 'conforme',
      resultado: 'nao-conforme',
      ok: false,
      valor: null,
      obs: 'Queimada',
      fotos: [],
      fotoUrl: null,
      videos: [],
      critico: false,
      peso: 1,
    }
    const nota = { pct: 0, conformes: 0, naoConformes: 1, na: 0, reprovado: true }
    await gravarExecucao(
      novoId(),
      {
        versao: 2,
        checklistId: await modeloDe(gemeo),
        checklistNome: 'Abertura',
        data: hoje(),
        em,
        inicioEm: em,
        funcionarioUid: marta.uid,
        funcionarioNome: marta.nome,
        postoId,
        postoNome: postoId,
        clienteId,
        clienteNome: clienteId,
        respostas: [queimada],
        observacoes: '',
        geo: null,
        status: 'com_pendencias',
        nota,
        meta: null,
        assinatura: null,
        qrLido: null,
        qrMotivo: null,
      },
      null,
    )
    await mundo.esperar()
  }

  // As noites

  async function marcarNoite({ marca }: Gemeo) {
    const [casa, local, rui] = [`casa-${marca}`, `local-${marca}`, `prestador-${marca}`]
    await gravar(`eventos_clientes/${casa}`, { nome: casa, status: 'Ativo' })
    const doLocal = { nome: local, clienteId: casa, clienteNome: casa, endereco: '', geo: null, status: 'Ativo' }
    await gravar(`eventos_locais/${local}`, doLocal)
    await gravar(`prestadores/${rui}`, {
      nome: rui,
      cpf: cpfDeExemplo(criarSorteio(rui)),
      status: 'Ativo',
      funcoes: ['Vigilante'],
      cnvValidade: '2028-01-01',
      pixTipo: 'email',
      pixChave: `${marca}@casa.example`,
    })
    const vaga = { funcao: 'Vigilante', diariaCentavos: 150_00 }
    const form = {
      ...formularioDoEvento(null, `${MES}-14`),
      localId: local,
      horaInicio: '20:00',
      horaFim: '23:00',
      vagas: [{ ...vaga, quantidade: 1, cobradoCentavos: 300_00, refeicaoCentavos: 0, comissaoCentavos: 0 }],
      escalados: [{ ...vaga, prestadorId: rui, nome: rui, confirmacao: 'pendente' as const }],
    }
    await gravarEvento({ chave: novoId(), datas: [], motivo: '', form } as Parameters<typeof gravarEvento>[0])
    await mundo.esperar()
  }
  const noiteDe = async ({ marca }: Gemeo) => (await lerOnde<Evento>('eventos', 'localId', `local-${marca}`))[0]!.id

  return {
    'programar uma ronda, e excluí-la': {
      async fazer(gemeo) {
        await programarRonda(gemeo)
        return async () => excluirRonda((await rondaDe(gemeo)).id)
      },
    },
    'suspender uma ronda': {
      antes: programarRonda,
      async fazer(gemeo) {
        const { id } = await rondaDe(gemeo)
        await updateItem('rondas', id, { status: 'Inativo' })
        return () => updateItem('rondas', id, { status: 'Ativo' })
      },
    },
    'fazer uma ronda, e excluir o registro': {
      antes: programarRonda,
      async fazer(gemeo) {
        const { id } = await comecarRonda({
          ronda: await rondaDe(gemeo),
          guarda: { funcionarioId: gemeo.ana, nome: gemeo.ana },
          uid: marta.uid,
          identificacao: { autenticacao: 'rubrica', rubricaDataUrl: 'data:,' },
        })
        await mudarVolta(id, { status: 'concluida', finalizadaEm: agoraEmISO() })
        await mundo.esperar()
        return async () => excluirExecucoes([await lerUm<RondaSemTrilha>('rondas_sem_trilha', id)], MOTIVO)
      },
    },
    'criar um checklist, e apagá-lo': {
      async fazer(gemeo) {
        await criarModelo(gemeo)
        return async () => deleteItem('checklists', await modeloDe(gemeo))
      },
    },
    'pausar um checklist': {
      antes: criarModelo,
      async fazer(gemeo) {
        const id = await modeloDe(gemeo)
        const mudar = (status: ModeloChecklist['status']) => updateItem('checklists', id, { status })
        await mudar('Inativo')
        return () => mudar('Ativo')
      },
    },
    'resolver o que um checklist achou mal': {
      async antes(gemeo) {
        await criarModelo(gemeo)
        await acharUmaLuzQueimada(gemeo)
      },
      async fazer(gemeo) {
        const [acao] = await lerOnde<AcaoDoChecklist>('checklists_acoes', 'checklistId', await modeloDe(gemeo))
        await tratar({ acao: 'resolver', acaoId: acao!.id, texto: 'Trocada', fotos: [], videos: [] })
        return () => tratar({ acao: 'reabrir', acaoId: acao!.id, texto: MOTIVO })
      },
    },
    'abrir uma ordem de serviço, e cancelá-la': {
      async fazer({ cliente: clienteId, portaria: postoId }) {
        const { id: _, numero: __, historico: ___, ...emBranco } = lerOrdem({})
        const ordem = { ...emBranco, titulo: 'Portão', clienteId, postoId, abertaEm: agoraEmISO() }
        const { id } = await abrirOrdemNumerada(ordem, marta)
        return () => moverOrdem(id, { para: 'cancelada', em: agoraEmISO(), motivo: MOTIVO }, marta)
      },
    },
    'emitir uma carta, e cancelá-la': {
      async fazer({ ana: funcionarioId, portaria: postoId }) {
        const ondeVai = { data: HOJE, local: 'Rio', inicio: HOJE, fim: '', horario: '08:00 às 17:00', escala: '' }
        const porque = { motivo: 'outro', motivoOutro: 'Visita', observacao: '', mascararCpf: false } as const
        const destinatario = { nome: 'Cliente', posto: '', endereco: '', aosCuidados: '' }
        const form = { ...ondeVai, ...porque, destinatario }
        const { numero } = await emitirCarta({ chave: novoId(), funcionarioId, postoId, form })
        return () => cancelarCarta({ cartaId: String(numero), motivo: MOTIVO })
      },
    },
    'marcar uma noite, e excluí-la': {
      async fazer(gemeo) {
        await marcarNoite(gemeo)
        return async () => noEvento({ eventoId: await noiteDe(gemeo), pedido: { acao: 'excluir' } })
      },
    },
    'cancelar uma noite': {
      antes: marcarNoite,
      async fazer(gemeo) {
        const eventoId = await noiteDe(gemeo)
        await noEvento({ eventoId, pedido: { acao: 'cancelar', motivo: MOTIVO } })
        return () => noEvento({ eventoId, pedido: { acao: 'reativar', motivo: MOTIVO } })
      },
    },
  }
}
