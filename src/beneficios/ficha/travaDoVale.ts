import { lerParaResolver } from '@/data/gravacao/paraResolver'
import { ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import type { TipoDeVale } from '../tipos'

/** O vale-alimentação vem marcado junto com o de refeição: quem não o recebe também sai da trava desmarcando. */
export function travaDoVale(tipo: TipoDeVale, foraPorque: string | null) {
  const trava = lerParaResolver(foraPorque)
  if (!trava || trava.passos.some(passo => passo.includes('desmarque'))) return trava
  const vale = ROTULOS_DOS_BENEFICIOS[tipo].toLowerCase()
  const desmarcar = `Ou, se esta pessoa não recebe ${tipo}, desmarque "Recebe ${vale}" na ficha → Salvar alterações`
  return { ...trava, passos: [...trava.passos, desmarcar] }
}
