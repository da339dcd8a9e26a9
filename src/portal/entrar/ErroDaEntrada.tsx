/**
 * Shows an alert whose id the entry form references through aria-describedby; an empty message
 * renders nothing.
 */
export const ErroDaEntrada = ({ children }: { children: string }) =>
  children && (
    <p id="portal-erro" role="alert" className="rounded-lg bg-red-50 px-3 py-2.5 text-base text-red-900">
      {children}
    </p>
  )
