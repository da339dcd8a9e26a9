import { somar } from '@nuvem/comum/valores'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'

/** Um documento para todo um dia, que nenhuma regra de acesso abre. */
export const caminhoDasCartasDoDia = (ambiente: string) => `orgs/${ambiente}/emails_do_dia/conta-do-sistema` as const

/** Pela conta do servidor, uma empresa manda tantas cartas por dia, e mais algumas por pessoa ativa. */
const DE_QUALQUER_EMPRESA = 500
const POR_PESSOA = 10
/** Quem passou do que lhe cabe pode ter admitido gente entretanto. */
const ENTRE_CONTAGENS_MS = 5 * 60_000

/** Os avisos de que outro mexeu no acesso de alguém contam-se à parte: as outras cartas não os podem gastar. */
export type ContadorDoDia = 'cartas' | 'avisosDeAcesso'

export interface CartasDoDia extends Record<ContadorDoDia, number> {
  dia: string
  maximo: number
  pessoasContadasEm: number
  /** A quantos endereços hoje se mandou um código. */
  comCodigo?: number
  /** Os administradores já sabem que hoje não cabem mais. */
  dito?: boolean
}

/**
 * Resumidos, os endereços a que hoje se mandou um código, repartidos pela primeira letra do resumo: numa lista só, os milhares que
 * assinam no mesmo dia ficavam à espera uns dos outros, e alguns sem código.
 */
export interface EnderecosComCodigo {
  dia: string
  enderecos: string[]
}

async function quantasPessoas(banco: Banco, ambiente: string): Promise<number> {
  const raiz = `orgs/${ambiente}`
  let quantas = 0
  for await (const fichas of banco.paginas(`${raiz}/funcionarios_quadro`))
    quantas += fichas.filter(ficha => estaAtivaEm(ficha)).length
  for await (const fichas of banco.paginas(`${raiz}/prestadores`))
    quantas += fichas.filter(({ status = 'Ativo' }) => status === 'Ativo').length
  return quantas
}

type Caber = (qual: ContadorDoDia | 'comCodigo', quantos: number) => Promise<boolean>

/**
 * Conta antes de mandar, e diz se cabem: mil pedidos ao mesmo tempo, por vários servidores, não passam todos. O que não cabe não se
 * conta.
 */
function contando(
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  corpo: (t: Transacao, caber: Caber) => Promise<boolean>,
): Promise<boolean> {
  let pessoas: Promise<number> | undefined
  return banco.transacao(t =>
    corpo(t, async (qual, quantos) => {
      const guardadas = await t.ler(caminhoDasCartasDoDia(ambiente))
      const dia = hoje()
      const nenhuma = { dia, cartas: 0, avisosDeAcesso: 0, maximo: DE_QUALQUER_EMPRESA, pessoasContadasEm: 0 }
      const { id: _, ...doDia } = guardadas?.dia === dia ? guardadas : { ...nenhuma, id: '' }
      const soma = (doDia[qual] ?? 0) + quantos
      const recontar = soma > doDia.maximo && Date.now() - doDia.pessoasContadasEm >= ENTRE_CONTAGENS_MS
      if (recontar) {
        pessoas ??= quantasPessoas(banco, ambiente)
        doDia.maximo = DE_QUALQUER_EMPRESA + POR_PESSOA * (await pessoas)
        doDia.pessoasContadasEm = Date.now()
      }
      const cabem = soma <= doDia.maximo
      if (cabem || recontar) t.gravar(caminhoDasCartasDoDia(ambiente), { ...doDia, ...(cabem && { [qual]: soma }) })
      return cabem
    }),
  )
}

/** As cartas de uma empresa pela conta do servidor: ainda cabem hoje mais tantas? */
export const contarNoDia = (
  meios: Pick<Meios, 'banco'>,
  ambiente: string,
  qual: ContadorDoDia,
  quantas: number,
): Promise<boolean> => contando(meios, ambiente, (_, caber) => caber(qual, quantas))

/**
 * Os códigos não se contam, que alguém pode precisar hoje do décimo: conta-se a quantos endereços uma empresa os manda, à parte das
 * cartas e até ao mesmo número. Quem já hoje recebeu um recebe sempre outro.
 */
export const contarQuemRecebeCodigo = (
  meios: Pick<Meios, 'banco'>,
  ambiente: string,
  para: readonly string[],
): Promise<boolean> =>
  contando(meios, ambiente, async (t, caber) => {
    const dia = hoje()
    const resumidos = [...new Set(para.map(email => resumoDe(email.toLowerCase()).slice(0, 12)))]
    let quantosNovos = 0
    const porGravar = new Map<`orgs/${string}/emails_com_codigo/${string}`, EnderecosComCodigo>()
    for (const [letra, daLetra] of agruparPor(resumidos, resumido => resumido.charAt(0))) {
      const caminho = `orgs/${ambiente}/emails_com_codigo/${letra}` as const
      const guardados = await t.ler(caminho)
      const jaTiveram = guardados?.dia === dia ? guardados.enderecos : []
      const novos = daLetra.filter(resumido => !jaTiveram.includes(resumido))
      if (!novos.length) continue
      quantosNovos += novos.length
      porGravar.set(caminho, { dia, enderecos: [...jaTiveram, ...novos] })
    }
    if (!quantosNovos) return true
    const cabem = await caber('comCodigo', quantosNovos)
    if (cabem) for (const [caminho, enderecos] of porGravar) t.gravar(caminho, enderecos)
    return cabem
  })

/** As que afinal não saíram. */
export const devolverAoDia = (
  { banco }: Pick<Meios, 'banco'>,
  ambiente: string,
  qual: ContadorDoDia,
  quantas: number,
): Promise<unknown> => banco.mesclar(caminhoDasCartasDoDia(ambiente), { [qual]: somar(-quantas) })

/**
 * Pergunta-se antes de mexer no acesso de alguém: ainda cabem hoje os avisos que lho dizem? Se cabem, ficam contados, e as cartas
 * vão com `jaContada`. Se não, não se mexe: ela não o saberia.
 */
export const reservarAvisoDeAcesso = async (
  meios: Pick<Meios, 'banco' | 'correio'>,
  ambiente: string,
  quantos = 1,
): Promise<boolean> => !meios.correio.configurado || contarNoDia(meios, ambiente, 'avisosDeAcesso', quantos)
