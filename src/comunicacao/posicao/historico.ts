/** Por onde as pessoas andaram fica guardado só por este tempo. */
export const DIAS_DO_RASTRO = 90
