import { chaveDoNome } from '@/convencoes/nomeDeCargo'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'

export interface ConvencaoEmAtencao {
  convencao: ConvencaoDaBiblioteca
  situacao: 'chegando' | 'vencida' | 'economico-pendente'
  /** Negativos depois do dia. */
  diasAte: number
  /** Até quando vale o piso. */
  dataBase: Dia
}

const DIAS_DE_AVISO = 60

/** As vigências da mesma convenção, que é a mesma base para as mesmas pessoas. */
const mesmaConvencao = ({ uf, categoria, tipo, empresaCnpj, sindicatoLaboral, municipios }: ConvencaoDaBiblioteca) =>
  [uf, categoria, tipo, empresaCnpj, chaveDoNome(sindicatoLaboral), ...(municipios ?? []).map(chaveDoNome).sort()].join(
    '|',
  )

/** As que pedem uma vigência nova, da mais atrasada para a mais folgada. */
export function convencoesEmAtencao(convencoes: readonly ConvencaoDaBiblioteca[], hoje: Dia): ConvencaoEmAtencao[] {
  const ultimas = [...agruparPor(convencoes, mesmaConvencao).values()].map(
    vigencias => vigencias.toSorted((a, b) => a.vigenteDe.localeCompare(b.vigenteDe)).at(-1)!,
  )
  return ultimas
    .flatMap((convencao): ConvencaoEmAtencao[] => {
      const dataBase = convencao.pisoValeAte || convencao.vigenteAte || ''
      const diasAte = diasEntre(hoje, dataBase)
      if (convencao.economicoPendente && convencao.vigenteDe <= hoje && (convencao.vigenteAte ?? hoje) >= hoje)
        return [{ convencao, situacao: 'economico-pendente', diasAte: diasAte ?? 0, dataBase }]
      if (diasAte === null || diasAte > DIAS_DE_AVISO) return []
      return [{ convencao, situacao: diasAte < 0 ? 'vencida' : 'chegando', diasAte, dataBase }]
    })
    .sort((a, b) => a.diasAte - b.diasAte)
}
