import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import type { ConvencaoDaProposta } from './tipos'

const MES_POR_EXTENSO = new Intl.DateTimeFormat('pt-BR', { month: 'long', timeZone: 'UTC' })

/** "03" ou "2026-03" viram "1º de março". */
export function dataBaseEmTexto(mes: string | undefined): string {
  const numero = Number(String(mes ?? '').slice(-2))
  return numero >= 1 && numero <= 12 ? `1º de ${MES_POR_EXTENSO.format(Date.UTC(2026, numero - 1, 1))}` : ''
}

/** A da biblioteca, como a proposta a guarda: com o id, o preço segue os pisos dela. */
export const convencaoDaProposta = (convencao: ConvencaoDaBiblioteca): ConvencaoDaProposta => ({
  id: convencao.id,
  nome: convencao.nome,
  sindicato: convencao.sindicatoLaboral ?? '',
  dataBase: dataBaseEmTexto(convencao.dataBaseMes),
})
