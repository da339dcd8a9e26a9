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

/** Muda quando o servidor moveu o bem, ou lhe deu outro estado. */
export const chaveDoEstadoDoBem = ({
  estado = 'disponivel',
  posseTipo,
  posseId,
}: Pick<Ativo, 'estado' | 'posseTipo' | 'posseId'>): string => [estado, posseTipo ?? '', posseId ?? ''].join('|')

/** Com a janela aberta, o bem mudou de mãos: confirmar faria dois termos dele, e nenhuma devolução. */
export const MUDOU_ENTRETANTO = 'Um colega registrou outra coisa deste bem enquanto a janela estava aberta.'
