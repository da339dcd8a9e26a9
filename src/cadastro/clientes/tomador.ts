import type { TipoDeTomador } from '../tipos'

/** De quem contrata depende o que se retém na nota. */
export const rotulosDoTomador: Readonly<Record<TipoDeTomador, string>> = {
  pj_privada: 'Empresa privada (pessoa jurídica)',
  condominio: 'Condomínio',
  orgao_federal: 'Órgão público federal',
  orgao_estadual: 'Órgão público estadual',
  orgao_municipal: 'Órgão público municipal',
  pessoa_fisica: 'Pessoa física',
}
