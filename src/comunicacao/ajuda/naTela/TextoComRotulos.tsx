const ENTRE_ASPAS = /"([^"]+)"/

/** O que está entre aspas é um rótulo da tela: aparece em negrito, sem elas. */
export const TextoComRotulos = ({ texto }: { texto: string }) =>
  texto.split(ENTRE_ASPAS).map((parte, i) =>
    i % 2 ? (
      <strong key={i} className="font-semibold text-slate-900">
        {parte}
      </strong>
    ) : (
      parte
    ),
  )
