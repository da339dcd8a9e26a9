/** De que registros a prova é: documentos de material ou eventos dos bens. */
export type AreaDaProva = 'almoxarifado' | 'patrimonio'

export const pastaDasProvas = <A extends AreaDaProva>(area: A) => `${area}/comprovacoes` as const

/** `uid` é de quem tirou a foto. */
export const caminhoDaFotoDoMomento = (orgId: string, area: AreaDaProva, uid: string, id: string): string =>
  `orgs/${orgId}/${pastaDasProvas(area)}/${uid}/${id}.jpg`

/** "orgs/{ambiente}/{area}/comprovacoes/{quem tirou}/{foto}.jpg" */
export const quemTirouAFoto = (caminho: string): string | undefined => caminho.split('/')[4]
