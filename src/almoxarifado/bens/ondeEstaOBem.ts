import type { Ativo, TipoDePosse } from '../tipos'

const ANTES_DO_NOME: Readonly<Record<TipoDePosse, string>> = {
  pessoa: 'Com ',
  posto: 'Posto: ',
  terceiro: 'Terceiro: ',
  almoxarifado: '',
}

/** Com quem o bem está, nas listas, nos papéis e na planilha. */
export function ondeEstaOBem({
  posseTipo,
  posseNome,
  estado,
}: Pick<Ativo, 'posseTipo' | 'posseNome' | 'estado'>): string {
  if (!posseTipo) return estado === 'baixado' ? 'Baixado' : 'Sem local definido'
  return ANTES_DO_NOME[posseTipo] + (posseNome || '—')
}
