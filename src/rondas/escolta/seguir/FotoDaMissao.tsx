import { useEnderecoDaFoto } from '@/data/fotos/FotoGuardada'

/** Um quadrado que abre a foto inteira noutra aba; até ela chegar, diz de que é. */
export function FotoDaMissao({ caminho, rotulo }: { caminho: string; rotulo: string }) {
  const endereco = useEnderecoDaFoto(caminho)
  const caixa = 'size-16 overflow-hidden rounded-md bg-slate-100'
  if (!endereco)
    return <span className={`${caixa} grid place-items-center p-1 text-center text-xs text-slate-600`}>{rotulo}</span>
  return (
    <a href={endereco} target="_blank" rel="noreferrer" title={rotulo} className={caixa}>
      <img src={endereco} alt={rotulo} loading="lazy" className="size-full object-cover" />
    </a>
  )
}
