import { lerDocumento } from '@nuvem/cliente/banco'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { quemEstaAqui } from '@/data/offline/quemEstaAqui'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { agoraNoServidor } from '@/shell/aparelho/horaDoRelogio'
import { chamarAlmoxarifado, ehFaltaDeRede, falhouNoServidor } from '../saldos/chamarAlmoxarifado'
import { quantosPorExtenso } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import type { ContagemDoAlmoxarifado, LinhaDaContagem } from '../tiposDoMaterial'

export interface NumeroDigitado extends Pick<LinhaDaContagem, 'itemId' | 'tamanho'> {
  contado: number | null
  digitadoEm: number
  /** O instante que a linha guardada tinha: enquanto é o mesmo, ela ainda não sabe deste número. */
  antes?: string | undefined
}

/** Pela `chaveDaLinha`. */
type Numeros = Readonly<Record<string, NumeroDigitado>>

const POR_ENVIO = 500

/** Um telefone passa de mão em mão, e cada número vale em nome de quem o digitou. */
function ondeFicam(): string {
  const { ambiente, uid } = quemEstaAqui()
  return `tarvo-contagens:${ambiente}:${uid}`
}

function lerContagens(onde: string): Readonly<Record<string, Numeros>> {
  try {
    return JSON.parse(lerDoAparelho(onde) ?? '{}')
  } catch {
    return {}
  }
}

function guardar(onde: string, contagemId: string, numeros: Numeros): void {
  const { [contagemId]: _, ...outras } = lerContagens(onde)
  const todas = Object.keys(numeros).length ? { ...outras, [contagemId]: numeros } : outras
  guardarNoAparelho(onde, Object.keys(todas).length ? JSON.stringify(todas) : null)
}

/** O que esta pessoa digitou neste aparelho, e o servidor ainda não tem. */
export const numerosGuardados = (contagemId: string): Numeros => lerContagens(ondeFicam())[contagemId] ?? {}

export const contagensPorEnviar = (): number => Object.keys(lerContagens(ondeFicam())).length

export const guardarNumero = (contagemId: string, numero: NumeroDigitado): void =>
  guardar(ondeFicam(), contagemId, { ...numerosGuardados(contagemId), [chaveDaLinha(numero)]: numero })

function largarNumero(contagemId: string, numero: NumeroDigitado): void {
  const { [chaveDaLinha(numero)]: _, ...outros } = numerosGuardados(contagemId)
  guardar(ondeFicam(), contagemId, outros)
}

async function enviar(contagemId: string): Promise<void> {
  const onde = ondeFicam()
  // Outra pessoa pode ter entrado neste aparelho durante o envio.
  while (onde === ondeFicam()) {
    const parte = new Map(Object.entries(numerosGuardados(contagemId)).slice(0, POR_ENVIO))
    if (!parte.size) return
    await chamarAlmoxarifado({
      acao: 'contagemSalvar',
      contagemId,
      enviadoEm: agoraNoServidor(),
      linhas: Array.from(parte.values(), ({ itemId, tamanho, contado, digitadoEm }) => ({
        itemId,
        tamanho,
        contado,
        haMs: Math.max(0, Date.now() - digitadoEm),
      })),
    })
    // O que se corrigiu enquanto isto subia ainda tem de subir.
    const restam = Object.entries(lerContagens(onde)[contagemId] ?? {}).filter(([chave, { contado, digitadoEm }]) => {
      const enviado = parte.get(chave)
      return enviado?.contado !== contado || enviado.digitadoEm !== digitadoEm
    })
    guardar(onde, contagemId, Object.fromEntries(restam))
  }
}

let ultimoEnvio: Promise<void> = Promise.resolve()

/** Um envio de cada vez: o número velho não pode chegar depois do novo. */
export function enviarNumeros(contagemId: string): Promise<void> {
  const envio = ultimoEnvio.then(() => enviar(contagemId))
  ultimoEnvio = envio.catch(() => {})
  return envio
}

/** Um número só, com alguém à espera de saber se entrou: recusado, não fica no aparelho. */
export async function anotarNumero(contagemId: string, numero: NumeroDigitado): Promise<void> {
  guardarNumero(contagemId, numero)
  try {
    await enviarNumeros(contagemId)
  } catch (erro) {
    if (!ehFaltaDeRede(erro)) largarNumero(contagemId, numero)
    throw erro
  }
}

/** Manda o que ficou de contagens que já não estão na tela; responde o que dizer dos números que não puderam entrar. */
export async function enviarNumerosPendentes(): Promise<string[]> {
  const perdidos: string[] = []
  for (const contagemId of Object.keys(lerContagens(ondeFicam())))
    try {
      await enviarNumeros(contagemId)
    } catch (erro) {
      if (falhouNoServidor(erro)) continue
      if (ehFaltaDeRede(erro)) break
      const contagem = (await lerDocumento(docDoAmbiente('almox_contagens', contagemId))).data<ContagemDoAlmoxarifado>()
      // A que espera aprovação ainda pode ser devolvida, e então os recebe.
      if (contagem?.estado === 'aberta') continue
      const quantos = Object.keys(numerosGuardados(contagemId)).length
      guardar(ondeFicam(), contagemId, {})
      perdidos.push(
        `A contagem ${contagem?.numero ?? 'que você fazia'} se encerrou antes: ${quantosPorExtenso(quantos, 'número deste aparelho não entrou', 'números deste aparelho não entraram')}.`,
      )
    }
  return perdidos
}
