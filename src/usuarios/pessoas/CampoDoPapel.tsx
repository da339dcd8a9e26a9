/*
 * Draws the role selector from `papeisDePessoas`, disabled and with a hint when people edit their
 * own access.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { papeisDePessoas, rotuloDoPapel } from '@/sessao/permissoes/papeis'
import type { PapelBase } from '@/sessao/tipos'

type PapelDePessoa = Exclude<PapelBase, 'Dispositivo'>

interface Props {
  valor: PapelBase
  aoMudar: (papel: PapelDePessoa) => void
  required?: boolean
  /** Ninguém muda o próprio papel. */
  proprio?: boolean
}

/**
 * The cast in `aoEscolher` holds only while `papeisDePessoas` lists no role that `PapelDePessoa`
 * excludes.
 */
export const CampoDoPapel = ({ valor, aoMudar, required, proprio = false }: Props) => (
  <CampoForm label="Papel" required={required} hint={proprio && 'O seu próprio papel, outro administrador muda.'}>
    <Selecao
      value={valor}
      disabled={proprio}
      aoEscolher={valor => aoMudar(valor as PapelDePessoa)}
      opcoes={papeisDePessoas.map(papel => ({ id: papel, nome: rotuloDoPapel(papel) }))}
    />
  </CampoForm>
)
