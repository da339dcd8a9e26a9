/*
 * Splits the health register by `especie` into professionals and places, memoised on `data` so
 * both lists keep their identity until new data arrives; a record of another kind lands in
 * neither.
 */
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { type CadastroDeSaude, COLECAO_CADASTROS_SAUDE } from './cadastroDeSaude'

/** Também os inativos. */
export function useCadastrosDeSaude() {
  const { data, carregando, erro } = useCollection<CadastroDeSaude>(COLECAO_CADASTROS_SAUDE)
  const separados = useMemo(
    () => ({
      profissionais: data.filter(cadastro => cadastro.especie === 'profissional'),
      locais: data.filter(cadastro => cadastro.especie === 'local'),
    }),
    [data],
  )
  return { ...separados, carregando, erro }
}
