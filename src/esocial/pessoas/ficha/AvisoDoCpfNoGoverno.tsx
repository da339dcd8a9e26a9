/*
 * Warns whoever edits the CPF that the government already holds the admission under the previous
 * one. The outer component checks the company and the user's rights, and the inner one, mounted
 * only after that, reads the person's events and decides whether the warning appears.
 */
import { acompanhaOEsocial } from '@/cadastro/esocial/direitos'
import type { Funcionario } from '@/cadastro/tipos'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useAuth } from '@/sessao/contexto'
import { usePessoaNoEsocial } from '../usePessoaNoEsocial'
import { admitidaNoGoverno } from '../vinculo'

function SeFoiAdmitida({ ficha }: { ficha: Funcionario }) {
  const { ambiente, eventos } = usePessoaNoEsocial(ficha)
  // An admission reported by another system counts too, even with no event of ours.
  const admissaoNoGovernoProducao = !!ficha.esocial?.admissaoNoGoverno
  return (
    admitidaNoGoverno({ ambiente, eventos, admissaoNoGovernoProducao }) && (
      <AvisoEmLinha>
        O governo admitiu esta pessoa com o CPF anterior. Depois de salvar, exclua a admissão em eSocial → Pessoas e
        mande-a de novo.
      </AvisoEmLinha>
    )
  )
}

/** Para quem está mudando o CPF de uma ficha guardada. */
export function AvisoDoCpfNoGoverno({ ficha }: { ficha: Funcionario }) {
  const { ator } = useAuth()
  return !!ficha.empresaId && !!ator && acompanhaOEsocial(ator) && <SeFoiAdmitida ficha={ficha} />
}
