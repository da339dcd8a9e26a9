import { diasDeFalta } from '@/afastamentos/ausenciasPorDia'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import type { RespostaDoPublicado } from '../../respostas'
import { type FeriasNoPortal, feriasDaPessoa } from '../feriasDaPessoa'

export async function lerFerias({ contexto, ambiente, ficha, hoje }: QuemPedeNoPortal): Promise<FeriasNoPortal> {
  const daPessoa = ['funcionarioId', '==', ficha.id] as ['funcionarioId', '==', string]
  const buscar = <T>(colecao: string, ...filtros: ['status', '==', string][]) =>
    contexto.banco.buscar<T>(`orgs/${ambiente}/${colecao}`, { filtros: [daPessoa, ...filtros] })
  const [ferias, faltas, publicados] = await Promise.all([
    buscar<Ferias>('ferias'),
    buscar<Ocorrencia>('ocorrencias_do_ponto', ['status', '==', 'Falta']),
    buscar<RespostaDoPublicado>('respostas_dos_publicados'),
  ])
  return feriasDaPessoa({
    admissao: ficha.admissao,
    ferias,
    faltas: diasDeFalta(faltas),
    comAviso: new Set(publicados.flatMap(({ tipo, referencia }) => (tipo === 'aviso_ferias' ? referencia : []))),
    hoje,
  })
}

export const parteDasFerias: ParteDoPortal<FeriasNoPortal> = async quem => ({ ok: true, dados: await lerFerias(quem) })
