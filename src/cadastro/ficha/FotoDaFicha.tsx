/*
 * Works out which photo a record shows and lets the user pick, undo or remove it. Nothing is
 * uploaded here: changes go into the shared `ficha`, where the chosen file `fotoNova` takes
 * precedence over the stored `form.fotoUrl`.
 */
import { Camera } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { Botao } from '@/data/ui/pagina/Botao'
import type { FichaAberta } from './tipos'

/** O endereço da foto à vista: a que acabou de ser escolhida ou a guardada. */
export function useFotoDaFicha({ fotoNova, form }: FichaAberta): string {
  const [endereco, setEndereco] = useState('')
  useEffect(() => {
    if (!fotoNova) return setEndereco('')
    const novo = URL.createObjectURL(fotoNova)
    setEndereco(novo)
    // An object URL holds the file in memory until revoked. The cleanup runs when another file
    // replaces this one and when the component leaves the screen.
    return () => URL.revokeObjectURL(novo)
  }, [fotoNova])
  return endereco || form.fotoUrl || ''
}

/** Escolher ou tirar a foto; vai para o servidor junto com a ficha. */
export function FotoDaFicha({ ficha }: { ficha: FichaAberta }) {
  const seletor = useRef<HTMLInputElement>(null)
  const { fotoNova, trocarFoto, mudar, form } = ficha
  const temFoto = fotoNova !== null || !!form.fotoUrl
  return (
    <div className="flex flex-wrap items-center gap-2">
      <SeletorDeArquivo ref={seletor} accept="image/*" aoEscolher={([foto]) => trocarFoto(foto)} />
      <Botao variante="escritorio" icone={<Camera aria-hidden size={14} />} onClick={() => seletor.current?.click()}>
        {temFoto ? 'Trocar a foto' : 'Pôr uma foto'}
      </Botao>
      {temFoto && (
        <Botao
          variante="escritorio"
          onClick={() => {
            // Works one layer at a time. With a new file over a stored photo, the first click
            // drops the file and the stored photo returns; a second click empties `fotoUrl`.
            if (fotoNova) trocarFoto(null)
            else mudar({ fotoUrl: '' })
          }}
        >
          {fotoNova ? 'Desfazer' : 'Tirar a foto'}
        </Botao>
      )}
    </div>
  )
}
