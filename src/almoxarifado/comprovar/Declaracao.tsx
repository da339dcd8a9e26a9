/** O que declara quem assina, ou quem se confirma pelo rosto. */
export const Declaracao = ({ texto }: { texto: string | null | undefined }) =>
  texto && <p className="whitespace-pre-line rounded-md bg-slate-50 p-3 text-sm text-slate-700">{texto}</p>
