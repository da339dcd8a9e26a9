import { SITUACAO_ATIVO, situacaoNaData } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { FichaDaPessoa, PosseComPosto } from '../dados/quemTemOQue'
import type { PessoaDoDestino } from '../movimentar/useDestinosDoAlmoxarifado'
import { situacaoDoCa } from '../saldos/certificado'
import { emMilesimos } from '../saldos/quantidades'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'

export interface PessoaDoEpi extends PessoaDoDestino {
  /** "Férias", "Desligado"; vazia para quem está ativo. */
  foraDoAtivo: string
  /** O posto gravado na última entrega, de quem já não tem lotação. */
  postoDaEntrega: string
  ficha: FichaDaPessoa | undefined
  comEla: number
  atrasada: boolean
  comCaVencido: boolean
  /** Já saiu, ou é diarista, e devolveu tudo: a ficha ainda se imprime, mas não há o que acompanhar. */
  soPelaBusca: boolean
}

interface ParaAsPessoas {
  pessoas: readonly PessoaDoDestino[]
  quadro: ReadonlyMap<string, Funcionario>
  fichas: ReadonlyMap<string, FichaDaPessoa>
  posse: readonly PosseComPosto[]
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  hoje: Dia
}

/** O que esta pessoa tem de devolver; de quem trabalha por diária, também o que se lhe cedeu para gastar no serviço. */
export const materialComEla = (posse: readonly PosseComPosto[], prestador: boolean): PosseComPosto[] =>
  posse.filter(({ comEle, natureza }) => comEle > 0 && natureza !== (prestador ? 'pessoal' : 'consumo'))

/** Quem trabalha aqui e quem, já tendo saído ou sendo diarista, tem ou já teve material. */
export function pessoasDoEpi({ pessoas, quadro, fichas, posse, itensPorId, hoje }: ParaAsPessoas): PessoaDoEpi[] {
  const porPessoa = agruparPor(
    posse.filter(({ destinoTipo }) => destinoTipo === 'pessoa'),
    ({ destinoId }) => destinoId,
  )
  return pessoas.flatMap((pessoa): PessoaDoEpi | [] => {
    const dela = porPessoa.get(pessoa.id) ?? []
    const comEla = materialComEla(dela, pessoa.freelancer)
    const soPelaBusca = !comEla.length && (pessoa.freelancer || pessoa.desligado)
    const ficha = fichas.get(pessoa.id)
    if (soPelaBusca && !ficha) return []
    const noQuadro = quadro.get(pessoa.id)
    const situacao = noQuadro ? situacaoNaData(noQuadro, hoje) : SITUACAO_ATIVO
    return {
      ...pessoa,
      foraDoAtivo: situacao === SITUACAO_ATIVO ? '' : situacao,
      postoDaEntrega: dela.find(({ postoNome }) => postoNome)?.postoNome ?? '',
      ficha,
      soPelaBusca,
      comEla: emMilesimos(comEla.reduce((soma, { comEle }) => soma + comEle, 0)),
      atrasada: comEla.some(({ atrasado }) => atrasado),
      comCaVencido: comEla.some(({ itemId }) => {
        const item = itensPorId.get(itemId)
        return item?.categoria === 'epi' && situacaoDoCa(item.epi, hoje).situacao === 'vencido'
      }),
    }
  })
}

/** As que a aba mostra sem se procurar por elas. */
export const aAcompanhar = (pessoas: readonly PessoaDoEpi[]): PessoaDoEpi[] =>
  pessoas.filter(({ soPelaBusca }) => !soPelaBusca)

export type VistaDoEpi = '' | 'sem-ficha' | 'trocas' | 'atrasos' | 'ca'

export const NA_VISTA: Readonly<Record<Exclude<VistaDoEpi, ''>, (pessoa: PessoaDoEpi) => boolean>> = {
  'sem-ficha': ({ ficha, freelancer, desligado }) => !ficha && !freelancer && !desligado,
  trocas: ({ ficha }) => !!ficha?.trocasVencidas.length,
  atrasos: ({ atrasada }) => atrasada,
  ca: ({ comCaVencido }) => comCaVencido,
}
