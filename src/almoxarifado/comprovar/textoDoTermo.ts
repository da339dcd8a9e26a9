export const TEXTO_DA_CASA = `Declaro que recebi da empresa o equipamento descrito acima, em condições de uso, para usar no trabalho.
Comprometo-me a guardá-lo, a usá-lo só no serviço, a avisar de imediato a perda, o roubo ou o defeito, e a devolvê-lo quando for pedido ou ao deixar a empresa, no estado em que o recebi, salvo o desgaste do uso normal.`

/** O que a empresa escreveu em `config/patrimonio`; sem nada, o da casa. */
export const textoDoTermo = (daEmpresa: string | null | undefined): string => daEmpresa?.trim() || TEXTO_DA_CASA
