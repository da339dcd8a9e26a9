import {
  conferenciaDasFerias,
  montarFerias,
  primeiroComSaldo,
  saldosParaLancar,
} from '@/afastamentos/ferias/lancamento'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { mudancaPorDesfazer } from '@/cadastro/ficha/desfazerMudanca'
import { excluirFicha } from '@/cadastro/saida/fichaDeColaborador'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, setItem, updateItem } from '@/data/gravacao/itens'
import { jornadaParaGravar } from '@/escalas/lotar/conferirLotacao'
import { criarLotacao, encerrarLotacao, reabrirLotacao } from '@/escalas/lotar/gravarLotacao'
import { salvarEdicao } from '@/escalas/lotar/salvarEdicao'
import type { EscalaZerada, Lotacao, Posto } from '@/escalas/tipos'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { daPessoa, lerFicha } from '../escalaEPonto'
import { cuidarDasPessoas } from '../escritorios/tarefas'
import { AMANHA, type Atos, fichaDe, HOJE, MES, MOTIVO, type Mundo, ONTEM } from './gemeos'

/* A ficha, o posto, e o vínculo de quem trabalha. */

export function atosDasPessoas(mundo: Mundo): Atos {
  const { ler, lerUm, banco } = mundo
  const { mudarContrato } = cuidarDasPessoas({ casa: mundo })

  async function mover(id: string, postoId: string, aPartirDe: Dia) {
    const aberta = await lotacaoDe(id)
    if (aberta.postoId === postoId) throw new Error('Já é desse posto.')
    const [postos, pessoa] = [await ler<Posto>('postos'), await lerFicha(mundo, id)]
    const form = { ...jornadaParaGravar(aberta), diasAjustados: aberta.diasAjustados ?? [], postoId }
    const cadastros = { postoDe: (qual?: string | null) => postos.find(um => um.id === qual), pessoaDe: () => pessoa }
    await salvarEdicao({ aberta, form, aPartirDe, hoje: hoje(), cadastros })
  }

  /** A primeira, que tem o id dela. */
  async function lotacaoDe(id: string): Promise<Lotacao> {
    const lotacao = await lerUm<Lotacao>('escalas', id)
    if (lotacao.status !== 'Ativo') throw new Error('Já saiu do posto.')
    return lotacao
  }

  async function encerrar(id: string, ultimoDia: Dia) {
    const lotacao = await lotacaoDe(id)
    await encerrarLotacao(lotacao, [lotacao], undefined, ultimoDia)
    return async () => reabrirLotacao(lotacao, [lotacao], await lerUm<Posto>('postos', lotacao.postoId!))
  }

  async function mudar(id: string, desde: Dia, novo: Partial<Funcionario>) {
    await mudarContrato(id, desde, novo)
    return async () => {
      const ficha = await lerFicha(mundo, id)
      await gravarEdicao('funcionarios', id, ficha, { ...ficha, ...mudancaPorDesfazer(ficha)!.registro })
    }
  }

  return {
    'contratar, e excluir a ficha': {
      async fazer(gemeo) {
        const id = `nova-${gemeo.marca}`
        await setItem('funcionarios', id, { ...fichaDe(gemeo, id), admissao: HOJE, pontoDesde: HOJE })
        return () => excluirFicha(id)
      },
    },
    'dar um segundo posto': {
      async fazer({ ana, garagem }) {
        const aTarde = {
          tipoJornada: '5x2',
          horaEntrada: '18:00',
          horaSaida: '20:00',
          intervaloMin: 0,
          diasFolga: [0, 6],
        }
        const deQuem = { funcionarioId: ana, funcionarioNome: ana, postoId: garagem, postoNome: garagem }
        const dela = () => daPessoa<Lotacao>(mundo, 'escalas', ana)
        const { id } = await criarLotacao({ ...deQuem, ...aTarde, status: 'Ativo' }, await dela())
        return async () => encerrarLotacao(await lerUm<Lotacao>('escalas', id), await dela())
      },
    },
    aumentar: { fazer: ({ ana }) => mudar(ana, `${MES}-01`, { salarioCentavos: 2500_00 }) },
    promover: { fazer: ({ ana }) => mudar(ana, HOJE, { cargo: 'Líder', salarioCentavos: 2900_00 }) },
    'mudar de posto amanhã': {
      async fazer({ ana, portaria, garagem }) {
        await mover(ana, garagem, AMANHA)
        return () => mover(ana, portaria, AMANHA)
      },
    },
    'mudar de posto desde a semana passada': {
      async fazer({ ana, portaria, garagem }) {
        await mover(ana, garagem, `${MES}-05`)
        return () => mover(ana, portaria, `${MES}-05`)
      },
    },
    'tirar do posto': { fazer: ({ ana }) => encerrar(ana, ONTEM) },
    'tirar do posto, com o último dia antes de ter mudado para ele': {
      antes: ({ ana, garagem }) => mover(ana, garagem, `${MES}-05`),
      fazer: ({ ana }) => encerrar(ana, `${MES}-04`),
    },
    'marcar férias': {
      async fazer({ ana }) {
        const ficha = await lerFicha(mundo, ana)
        const pedido = { inicio: `${MES}-16`, dias: 20, abono: 0, adiantar13: false }
        const registrosDaPessoa = await daPessoa<Ferias>(mundo, 'ferias', ana)
        const aquisitivo = primeiroComSaldo(saldosParaLancar(ficha, registrosDaPessoa, hoje(), [], pedido.inicio))!
        const conferencia = conferenciaDasFerias({ ficha, pedido, aquisitivo, registrosDaPessoa, hoje: hoje() })
        if (conferencia.erros.length) throw new Error(conferencia.erros.join())
        const id = await addItem('ferias', montarFerias({ funcionario: ficha, pedido, aquisitivo, conferencia }))
        return () => updateItem('ferias', id, { status: 'Cancelada' })
      },
    },
    'afastar pelo INSS': {
      async fazer({ marca, ana }) {
        const pedido = { inicio: `${MES}-12`, fim: `${MES}-25`, motivo: 'inss-doenca' }
        const confirmar = async () => true
        const resposta = await lancarEscalaZerada(
          { acao: 'zerar', loteId: `inss-${marca}`, funcionarioIds: [ana], pedido },
          confirmar,
        )
        if (resposta?.pulados.length) throw new Error(resposta.pulados[0]!.texto)
        return async () => {
          const [periodo] = await daPessoa<EscalaZerada>(mundo, 'escalas_zeradas', ana)
          await lancarEscalaZerada({ acao: 'cancelar', periodoId: periodo!.id, motivo: MOTIVO }, confirmar)
        }
      },
    },
    'marcar o último dia': {
      async fazer({ ana }) {
        await updateItem('funcionarios', ana, { desligamentoEm: `${MES}-20` })
        return () => updateItem('funcionarios', ana, { desligamentoEm: '' })
      },
    },
    'confirmar o desligamento': {
      async fazer({ ana: funcionarioId }) {
        const origem = await congelarAcerto(banco, funcionarioId, { motivo: 'sem-justa-causa', desligamento: HOJE })
        await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>({
          acao: 'confirmarDesligamento',
          funcionarioId,
          origem,
        })
        return () =>
          pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/desfazerConfirmacaoDoDesligamento.acao')>({
            acao: 'desfazerConfirmacaoDoDesligamento',
            funcionarioId,
            motivo: MOTIVO,
          })
      },
    },
  }
}
