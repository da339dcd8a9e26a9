import { reduzirImagem } from '@/data/aparelho/fotos'
import { enviarFotoDaPessoa } from '@/data/arquivos/envios'
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { gravarLotacao, mudarLotacao, type OpcoesDaGravacao } from '@/escalas/lotar/gravarLotacao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Funcionario } from '../tipos'
import { soOsPreenchidos } from './formulario'
import { comAsDatas } from './mudancasComPassado'

export type ParteDaFicha = 'ficha' | 'lotacao' | 'foto'

/** O que há por gravar; o que está nulo não mudou. */
export interface GravacaoDaFicha {
  /** Nulo para cadastrar. */
  id: string | null
  ficha: Record<string, unknown> | null
  /** De que data vale o que mudou em cada parte. */
  desde?: Parameters<typeof comAsDatas>[1]
  /** A ficha como estava quando se começou a mudá-la. */
  aoAbrir?: Partial<Funcionario> | null
  /** A ficha que estava na tela ao salvar, com o que um colega mudou entretanto. */
  vistos?: Partial<Funcionario>
  lotacao: { id: string | null; dados: Record<string, unknown>; opcoes?: OpcoesDaGravacao } | null
  foto: Blob | null
}

export interface FalhaAoSalvar {
  parte: ParteDaFicha
  motivo: string
  /** A ficha que já tem este CPF. */
  existenteId?: string
}

export interface FichaSalva {
  id: string | null
  salvas: ParteDaFicha[]
  falhas: FalhaAoSalvar[]
  /** A pessoa trabalha agora noutros dias, ou noutro posto: os turnos publicados não vão com ela. */
  publicar?: boolean
}

const LADO_DA_FOTO = 800

async function gravarEscala(funcionarioId: string, { id, dados, opcoes }: NonNullable<GravacaoDaFicha['lotacao']>) {
  if (!id) {
    await gravarLotacao(null, { postoId: '', ...soOsPreenchidos(dados), funcionarioId, status: 'Ativo' }, opcoes)
    return
  }
  await mudarLotacao(id, relida => {
    const troca = opcoes?.troca && { ...opcoes.troca, ...(relida && { atual: relida }) }
    return { dados, opcoes: { ...opcoes, troca } }
  })
}

async function gravarFoto(id: string, foto: Blob) {
  const { blob } = await reduzirImagem(foto, LADO_DA_FOTO)
  await updateItem('funcionarios', id, { fotoUrl: await enviarFotoDaPessoa(id, blob, 'funcionarios') })
}

/**
 * A ficha e a escala vão para a fila juntas: sem sinal, a que esperasse a resposta da outra se perderia numa recarga.
 * Recusada uma ficha nova, não há de quem seja a escala nem a foto. No mais, a falha de uma parte não segura as outras,
 * e salvar de novo só repete o que faltou.
 */
export async function gravarPartes({
  id,
  ficha,
  desde = {},
  aoAbrir,
  vistos,
  lotacao,
  foto,
}: GravacaoDaFicha): Promise<FichaSalva> {
  const resultado: FichaSalva = { id, salvas: [], falhas: [] }
  async function tentar(parte: ParteDaFicha, oQue: string, gravar: () => Promise<void>): Promise<void> {
    try {
      await gravar()
      resultado.salvas.push(parte)
    } catch (erro) {
      const existenteId = ehChaveDuplicada(erro) ? erro.existenteId : undefined
      resultado.falhas.push({ parte, motivo: mensagemDeErro(erro, oQue), ...(existenteId && { existenteId }) })
    }
  }
  let daLotacao: Promise<void> | undefined
  const salvarLotacao = (dono: string) => {
    if (lotacao) daLotacao = tentar('lotacao', 'salvar a escala', () => gravarEscala(dono, lotacao))
  }
  const daFicha =
    ficha &&
    tentar('ficha', 'salvar a ficha', async () => {
      if (id)
        await Promise.all(
          comAsDatas(ficha, desde).map(campos => gravarEdicao('funcionarios', id, { ...aoAbrir }, campos, { vistos })),
        )
      else resultado.id = await addItem('funcionarios', soOsPreenchidos(ficha), salvarLotacao)
    })
  if (id) salvarLotacao(id)
  await daFicha
  await daLotacao
  const dono = resultado.id
  if (!dono) return { ...resultado, falhas: resultado.falhas.filter(({ parte }) => parte === 'ficha') }
  if (foto) await tentar('foto', 'guardar a foto', () => gravarFoto(dono, foto))
  return resultado
}

const NOMES: Record<ParteDaFicha, string> = { ficha: 'a ficha', lotacao: 'a escala', foto: 'a foto' }

/** O que a pessoa lê quando nem tudo foi gravado: o que ficou salvo, o que não, e por quê. */
export function fraseDasFalhas(nova: boolean, { salvas, falhas }: FichaSalva): string {
  const motivos = falhas.map(({ parte, motivo }) => `${NOMES[parte]} (${motivo.replace(/\.$/, '')})`).join(' e ')
  if (!salvas.length) return `Nada foi salvo. ${falhas.map(({ motivo }) => motivo).join(' ')}`
  const feito = salvas.includes('ficha')
    ? nova
      ? 'O colaborador foi cadastrado'
      : 'A ficha foi salva'
    : `Salvei ${salvas.map(parte => NOMES[parte]).join(' e ')}`
  return `${feito}, mas faltou gravar ${motivos}. O que faltou continua aqui: salve de novo para tentar só isso.`
}
