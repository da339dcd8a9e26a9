/*
 * Draws the inspected car with its damaged parts marked, then lists each damage with its
 * description and photos. The presence of an earlier inspection to compare with changes the marks,
 * the legend and the "nova" or "já existia" seal. Photos are referred to by path and resolved to
 * an address one by one, with a placeholder of the same size while there is none.
 */
import { useMemo } from 'react'
import { useEnderecoDaFoto } from '@/data/fotos/FotoGuardada'
import { Selo } from '@/data/ui/avisos/Selo'
import { CORES_DOS_TONS } from '../desenho/cores'
import { folhaDoDesenho } from '../desenho/folha'
import { marcasDaVistoria } from '../desenho/marcas'
import type { Vistoria } from '../tipos'
import { LEGENDAS, partesComAvaria, textoDaAvaria } from '../usos/blocosDaVistoria'
import { fotosDaParte } from './fotosDaVistoria'

/**
 * Shared by the photo and its placeholder, so the layout does not jump when the photo becomes
 * available.
 */
const CAIXA_DA_FOTO = 'size-20 rounded-md bg-slate-100 object-cover'

/** Abre inteira noutra aba. */
export function FotoDaVistoria({ caminho, descricao }: { caminho: string; descricao: string }) {
  // Three outcomes: an address gives the linked image, null gives the "foto a caminho" text, and
  // any other empty value, such as undefined, gives the grey box without text.
  const endereco = useEnderecoDaFoto(caminho)
  if (endereco)
    return (
      <a href={endereco} target="_blank" rel="noreferrer">
        <img src={endereco} alt={`Foto: ${descricao}`} loading="lazy" className={CAIXA_DA_FOTO} />
      </a>
    )
  return (
    <span
      title="A foto ainda não chegou ao sistema — sobe quando o aparelho de quem fez a vistoria tiver internet."
      className={`${CAIXA_DA_FOTO} grid place-items-center p-1 text-center text-xs text-slate-600`}
    >
      {endereco === null && 'foto a caminho'}
    </span>
  )
}

/** O carro desenhado, com as avarias e as fotos de cada uma. */
export function EstadoDoCarro({ vistoria }: { vistoria: Vistoria }) {
  const { comparadaCom } = vistoria
  // The sheet is SVG text placed in a data URL. It has to be encoded because a raw "#", as in a
  // colour, would be taken as the start of a fragment and cut the image short. The memo avoids
  // rebuilding it while the same inspection objects are passed in.
  const desenho = useMemo(
    () => `data:image/svg+xml,${encodeURIComponent(folhaDoDesenho(marcasDaVistoria(vistoria, comparadaCom)))}`,
    [vistoria, comparadaCom],
  )
  // The order of this list gives the numbers shown, starting at 1. A `nova` of null, unlike false,
  // means there is no verdict on whether the damage is new, so no seal is drawn.
  const avarias = partesComAvaria(vistoria, comparadaCom)
  return (
    <section className="flex flex-col gap-3">
      <img src={desenho} alt="Desenho do veículo com as partes marcadas" className="w-full" />
      <ul className="flex flex-wrap gap-x-4 gap-y-1 text-xs text-slate-600">
        {LEGENDAS[comparadaCom ? 'comparada' : 'sozinha'].map(([tom, rotulo]) => (
          <li key={tom} className="flex items-center gap-1.5">
            <span
              aria-hidden
              className="size-3 rounded-sm border"
              style={{ background: CORES_DOS_TONS[tom].fundo, borderColor: CORES_DOS_TONS[tom].borda }}
            />
            {rotulo}
          </li>
        ))}
      </ul>
      {avarias.length === 0 && <p className="text-sm text-emerald-700">Nenhuma avaria marcada.</p>}
      <ol className="flex flex-col gap-3">
        {avarias.map(({ parteId, nome, registro, nova }, i) => (
          <li key={parteId} className="text-sm">
            <p className="flex flex-wrap items-center gap-2">
              <b className="font-semibold">
                {i + 1}. {nome}
              </b>
              {nova !== null && (
                <Selo tom={nova ? 'grave' : 'atencao'} semPonto>
                  {nova ? 'nova' : 'já existia'}
                </Selo>
              )}
            </p>
            <p className="text-slate-700">{textoDaAvaria(registro)}</p>
            <div className="mt-1.5 flex flex-wrap gap-2 empty:hidden">
              {fotosDaParte(vistoria, registro).map(caminho => (
                <FotoDaVistoria key={caminho} caminho={caminho} descricao={nome} />
              ))}
            </div>
          </li>
        ))}
      </ol>
    </section>
  )
}
