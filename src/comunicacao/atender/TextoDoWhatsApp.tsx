import { marcasDoWhatsApp } from './robo/marcasDoWhatsApp'

/** O texto como o contato o lê no celular. */
export const TextoDoWhatsApp = ({ children }: { children: string }) => (
  <p className="max-w-full rounded-lg bg-marca-100 px-3 py-2 text-sm break-words whitespace-pre-wrap text-slate-900">
    {marcasDoWhatsApp(children).map(({ texto, marca }, i) =>
      marca === 'negrito' ? <strong key={i}>{texto}</strong> : marca === 'italico' ? <em key={i}>{texto}</em> : texto,
    )}
  </p>
)
