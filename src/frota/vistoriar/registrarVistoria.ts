import { esperar } from '@nuvem/cliente/tarefas'
import { agoraEmMs } from '@/data/calendario/fuso'
import { enviarFotosPendentes } from '@/data/fotos/filaDeFotos'
import { gravarEmLote } from '@/data/gravacao/lote'
import { type PosicaoDoAparelho, posicaoAtual } from '@/data/mapa/posicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'
import { horaDepoisDas } from '../regras/entradaDaVistoria'
import { assinaturaDoRegistro, montarVistoria } from '../regras/registroDaVistoria'
import type { FormularioDeVistoria, Motorista } from '../tipos'

const ESPERA_DA_POSICAO_MS = 4_000
const ESPERA_DA_GRAVACAO_MS = 2_500

/** O servidor recusou, e nada ficou: a frase já diz o que conferir. */
export class VistoriaRecusada extends Error {}

interface Registro {
  id: string
  form: FormularioDeVistoria
  autor: Motorista
  assinatura: string
  /** A que o aparelho guarda, e não uma desenhada agora. */
  assinaturaGuardada: boolean
  posicaoPedida: Promise<PosicaoDoAparelho | null> | null
  /** Quando foram as que este telefone já conhece do carro. */
  anteriores: readonly (string | undefined)[]
}

export interface VistoriaFeita {
  em: string
  frase: string
  /** Falso enquanto só está neste aparelho. */
  chegou: boolean
}

const nomeDaVistoria = ({ tipo, placa }: FormularioDeVistoria): string =>
  tipo === 'Mensal' ? `Vistoria mensal ${placa}` : `Vistoria ${tipo.toLowerCase()} ${placa}`

const fraseDoRegistro = (tipo: FormularioDeVistoria['tipo'], chegou: boolean): string => {
  if (!chegou)
    return 'Vistoria guardada no aparelho (sem internet). Ela e as fotos sobem sozinhas quando o sinal voltar.'
  return tipo === 'Mensal'
    ? 'Vistoria mensal registrada. Quem cuida da frota confere e assina.'
    : 'Vistoria registrada. Agora falta a confirmação de quem está do outro lado.'
}

/** As fotos já estão na fila, e ficam nela se a vistoria é recusada: quem a fez corrige e manda de novo. */
export async function registrarVistoria(registro: Registro): Promise<VistoriaFeita> {
  const { id, form, autor, assinatura, assinaturaGuardada, posicaoPedida, anteriores } = registro
  const geo = await Promise.race([
    posicaoPedida ?? posicaoAtual(ESPERA_DA_POSICAO_MS),
    esperar(ESPERA_DA_POSICAO_MS).then(() => null),
  ])
  const em = horaDepoisDas(anteriores, agoraEmMs())
  const vistoria = montarVistoria(form, autor, { agoraISO: em, geo, assinatura, assinaturaGuardada })
  const gravacao = gravarEmLote([
    { name: 'vistorias', id, data: vistoria, criar: true },
    { name: 'frota_assinaturas', id, data: assinaturaDoRegistro(vistoria, assinatura), criar: true, semLog: true },
  ])
  const desfecho = await gravarComPendencia(gravacao, ESPERA_DA_GRAVACAO_MS, nomeDaVistoria(form))
  if (desfecho.rejeitado) {
    // Quem registrou ainda está aqui, e fica sabendo pela própria tela.
    if (desfecho.pendenciaId) dispensarPendencia(desfecho.pendenciaId)
    throw new VistoriaRecusada(
      desfecho.porque
        ? `${desfecho.porque} Nada foi gravado.`
        : 'O sistema recusou a vistoria: confira se o veículo está ativo e se o km não é menor que o último registrado. Nada foi gravado.',
    )
  }
  void enviarFotosPendentes()
  const chegou = desfecho.sincronizado
  return { em, chegou, frase: fraseDoRegistro(form.tipo, chegou) }
}
