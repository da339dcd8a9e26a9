/** O número no canto de um botão de ícone: o que espera por quem o vê. */
export const ContagemNoBotao = ({ quantos }: { quantos: number }) =>
  quantos > 0 && (
    <span className="absolute top-0.5 right-0 min-w-4.5 rounded-full bg-red-600 px-1 text-center text-[0.6875rem] leading-4.5 font-semibold text-white tabular-nums">
      {quantos > 99 ? '99+' : quantos}
    </span>
  )
