import type { Banco } from '@nuvem/servidor/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { chaveDoSelo, gerenciadoPelaCentral, type NomeDoAlcance } from '@/data/contador/mapeamentos'
import type { MarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { seloDoRegistro } from '@/data/contador/seloDoCampo'
import { marcaDoAmbiente, valoresPublicados } from '@/data/contador/servidor/publicados'
import { valoresDoDia } from '@/data/contador/vigencia'
import {
  type CampoDoRegistro,
  camposDoRegistro,
  dadosDoCampo,
  entradasDoAlcance,
  escapouDaTrava,
  estaEmAberto,
  type RegistroNoAlcance,
  selosDoCampo,
} from '../camposDoRegistro'
import type { RegistroGerenciado } from '../traducoes'
import { caminhoDoRegistro, empresaPadrao, gravarCampos, noAlcance, registrosDaCentral } from './registrosDaCentral'

const POR_COMMIT = 100

type Plano = (alvo: RegistroNoAlcance) => Record<string, unknown>

/** O que falta levar a um registro, e desde que dia vale. */
type Atrasos = (alvo: RegistroNoAlcance) => { desde: Dia; campos: Record<string, unknown> }[]

interface Novidades {
  desdeSeq?: number
  desdeDia?: Dia
}

/** Cada registro é relido no commit que o muda. Se a Central mudou no caminho, para: essa mudança faz a sua própria passada. */
async function cumprir(banco: Banco, orgId: string, marca: MarcaDaCentral, alvos: RegistroNoAlcance[], plano: Plano) {
  const porMudar = alvos.filter(alvo => Object.keys(plano(alvo)).length)
  for (let i = 0; i < porMudar.length; i += POR_COMMIT) {
    const seguiu = await banco.semGuardas().transacao(async t => {
      const { sequencia, acesso } = await marcaDoAmbiente(t, orgId)
      if (sequencia !== marca.sequencia || acesso !== marca.acesso) return false
      for (const alvo of porMudar.slice(i, i + POR_COMMIT)) {
        const caminho = caminhoDoRegistro(orgId, alvo)
        const registro = await t.ler<RegistroGerenciado>(caminho)
        if (registro && registro.empresaId === alvo.registro.empresaId)
          gravarCampos(t, caminho, plano({ ...alvo, registro }))
      }
      return true
    })
    if (!seguiu) return
  }
}

/**
 * Só muda o campo que está atrás do valor em vigor, e por isso pode repetir. Sem a trava, o que a equipe digitou num
 * campo nunca selado só cede às publicações de depois de `desdeSeq` e às que começaram a valer em `desdeDia` ou depois.
 */
async function atrasosDosValores(
  banco: Banco,
  orgId: string,
  { trava }: MarcaDaCentral,
  { desdeSeq = Number.POSITIVE_INFINITY, desdeDia = hoje() }: Novidades,
): Promise<Atrasos> {
  const publicados = await valoresPublicados(banco, orgId)
  const valores = valoresDoDia(publicados, hoje())
  const desdeQuando = ({ selo, vigente }: CampoDoRegistro): Dia => {
    const inicio = vigente?.vigencia.inicio
    if (inicio && vigente.seq > desdeSeq) return inicio
    // O valor que volta, porque se desfez outro, só muda os meses desse.
    const anterior = publicados.find(({ id }) => id === selo?.valorId)
    if (!anterior) return selo?.em ?? inicio ?? hoje()
    // O que começa agora, por cima de um que continua ou depois de um que acabou, não muda os de antes.
    const { fim } = anterior.vigencia
    const livre = (fim && fim < hoje() ? somarDias(fim, 1) : selo?.em) ?? ''
    return inicio && inicio > livre ? inicio : livre || hoje()
  }
  return alvo => {
    if (!estaEmAberto(alvo.alcance, alvo.registro)) return []
    const atrasados = camposDoRegistro(alvo, valores).filter(campo => {
      const { selo, vigente } = campo
      return selo
        ? selo.valorId !== vigente?.id || (trava && escapouDaTrava(alvo, campo))
        : vigente && (trava || vigente.seq > desdeSeq || vigente.vigencia.inicio >= desdeDia)
    })
    return atrasados.map(campo => ({
      desde: desdeQuando(campo),
      campos: { ...dadosDoCampo(alvo.registro, campo), ...selosDoCampo(alvo.registro, campo) },
    }))
  }
}

/** Cada data vai na sua gravação: é por ela que os meses de antes, ainda abertos, continuam com o que tinham. */
async function levarValores(
  banco: Banco,
  orgId: string,
  marca: MarcaDaCentral,
  alvos: RegistroNoAlcance[],
  novidades: Novidades,
) {
  const atrasosDe = await atrasosDosValores(banco, orgId, marca, novidades)
  const dias = new Set(alvos.flatMap(alvo => atrasosDe(alvo).map(({ desde }) => desde)))
  for (const valeDesde of [...dias].sort())
    await cumprir(banco, orgId, marca, alvos, alvo => {
      const doDia = atrasosDe(alvo).filter(({ desde }) => desde === valeDesde)
      return doDia.length ? Object.assign({ valeDesde }, ...doDia.map(({ campos }) => campos)) : {}
    })
}

/** Leva os valores que valem hoje aos campos de todo o ambiente. */
export async function aplicarValores(banco: Banco, orgId: string, novidades: Novidades = {}): Promise<void> {
  const marca = await marcaDoAmbiente(banco, orgId)
  if (!marca.acesso || !marca.sequencia) return
  await levarValores(banco, orgId, marca, await registrosDaCentral(banco, orgId), novidades)
}

export async function aplicarAoRegistro(
  banco: Banco,
  orgId: string,
  alcance: NomeDoAlcance,
  registro: RegistroGerenciado,
) {
  const marca = await marcaDoAmbiente(banco, orgId)
  if (!marca.trava) return
  const alvo = noAlcance(alcance, registro, await empresaPadrao(banco, orgId))
  await levarValores(banco, orgId, marca, [alvo], { desdeSeq: 0 })
}

export async function congelarSelos(banco: Banco, orgId: string): Promise<void> {
  const marca = await marcaDoAmbiente(banco, orgId)
  if (marca.acesso) return
  await cumprir(banco, orgId, marca, await registrosDaCentral(banco, orgId), ({ alcance, registro }) =>
    Object.fromEntries(
      entradasDoAlcance(alcance)
        .filter(({ campo }) => (seloDoRegistro(registro, campo)?.estado ?? 'congelado') !== 'congelado')
        .map(({ campo }) => [`${gerenciadoPelaCentral}.${chaveDoSelo(campo)}.estado`, 'congelado']),
    ),
  )
}
